-- Requests no longer hold no-break blanks, nor signs of radicals in place of characters. Without this, what was stored with
-- them before would be found by no search, and could be entered a second time.
UPDATE accounts SET name = visible_text(name) WHERE name <> visible_text(name);
UPDATE assets SET name = visible_text(name) WHERE name <> visible_text(name);
UPDATE audit_groups SET name = visible_text(name) WHERE name <> visible_text(name);
UPDATE books SET name = visible_text(name) WHERE name <> visible_text(name);
UPDATE categories SET name = visible_text(name) WHERE name <> visible_text(name);
UPDATE counterparties SET name = visible_text(name) WHERE name <> visible_text(name);
UPDATE currencies SET name = visible_text(name) WHERE name <> visible_text(name);
UPDATE custom_fields SET title = visible_text(title) WHERE title <> visible_text(title);
UPDATE custom_orders SET name = visible_text(name) WHERE name <> visible_text(name);
UPDATE departments SET name = visible_text(name) WHERE name <> visible_text(name);
UPDATE employees SET name = visible_text(name) WHERE name <> visible_text(name);
UPDATE fee_rules SET name = visible_text(name) WHERE name <> visible_text(name);
UPDATE goods_classes SET name = visible_text(name) WHERE name <> visible_text(name);
UPDATE invoices SET number = visible_text(number) WHERE number <> visible_text(number);
UPDATE invoices SET tax_number = visible_text(tax_number) WHERE tax_number <> visible_text(tax_number);
UPDATE invoices SET title = visible_text(title) WHERE title <> visible_text(title);
UPDATE library_fields SET name = visible_text(name) WHERE name <> visible_text(name);
UPDATE library_specs SET name = visible_text(name) WHERE name <> visible_text(name);
UPDATE orders SET name = visible_text(name) WHERE name <> visible_text(name);
UPDATE paperwork_answers SET words = visible_text(words) WHERE words <> visible_text(words);
UPDATE paperwork_templates SET name = visible_text(name) WHERE name <> visible_text(name);
UPDATE product_templates SET name = visible_text(name) WHERE name <> visible_text(name);
UPDATE products SET name = visible_text(name) WHERE name <> visible_text(name);
UPDATE products SET code = visible_text(code) WHERE code <> visible_text(code);
UPDATE projects SET name = visible_text(name) WHERE name <> visible_text(name);
UPDATE roles SET name = visible_text(name) WHERE name <> visible_text(name);
UPDATE units SET name = visible_text(name) WHERE name <> visible_text(name);
UPDATE variants SET spec_names = visible_text(spec_names) WHERE spec_names <> visible_text(spec_names);
UPDATE warehouses SET name = visible_text(name) WHERE name <> visible_text(name);

-- Lists are searched by these as well.
UPDATE attachments SET name = visible_text(name) WHERE name <> visible_text(name);
UPDATE audit_cases SET remark = visible_text(remark) WHERE remark <> visible_text(remark);
UPDATE audit_cases SET subject_name = visible_text(subject_name) WHERE subject_name <> visible_text(subject_name);
UPDATE bills SET remark = visible_text(remark) WHERE remark <> visible_text(remark);
UPDATE counterparties SET contact = visible_text(contact) WHERE contact <> visible_text(contact);
UPDATE custom_orders SET number = visible_text(number) WHERE number <> visible_text(number);
UPDATE custom_orders SET remark = visible_text(remark) WHERE remark <> visible_text(remark);
UPDATE invoices SET remark = visible_text(remark) WHERE remark <> visible_text(remark);
UPDATE orders SET number = visible_text(number) WHERE number <> visible_text(number);
UPDATE orders SET remark = visible_text(remark) WHERE remark <> visible_text(remark);
UPDATE orders SET print_remark = visible_text(print_remark) WHERE print_remark <> visible_text(print_remark);
UPDATE projects SET remark = visible_text(remark) WHERE remark <> visible_text(remark);
UPDATE stock_takes SET remark = visible_text(remark) WHERE remark <> visible_text(remark);
UPDATE stock_transfers SET number = visible_text(number) WHERE number <> visible_text(number);
UPDATE stock_transfers SET remark = visible_text(remark) WHERE remark <> visible_text(remark);

-- Two assets that differed only by them keep their numbers, as no two may share one.
UPDATE OR IGNORE assets SET number = visible_text(number) WHERE number <> visible_text(number);

-- What names a unit, an option, a spec, a column or a serial number has to change with it.
UPDATE components SET unit_name = visible_text(unit_name) WHERE unit_name <> visible_text(unit_name);
UPDATE order_lines SET unit_name = visible_text(unit_name) WHERE unit_name <> visible_text(unit_name);
UPDATE stock_take_lines SET unit_name = visible_text(unit_name) WHERE unit_name <> visible_text(unit_name);
UPDATE stock_transfer_lines SET unit_name = visible_text(unit_name) WHERE unit_name <> visible_text(unit_name);
UPDATE custom_fields SET options = visible_text(options) WHERE options <> visible_text(options);
UPDATE custom_field_values SET value = visible_text(value) WHERE value <> visible_text(value);
UPDATE library_specs SET items = visible_text(items) WHERE items <> visible_text(items);
UPDATE products SET spec_groups = visible_text(spec_groups) WHERE spec_groups <> visible_text(spec_groups);
UPDATE template_versions SET columns = visible_text(columns) WHERE columns <> visible_text(columns);
UPDATE custom_products SET fields = visible_text(fields) WHERE fields <> visible_text(fields);
UPDATE custom_order_lines SET fields = visible_text(fields) WHERE fields <> visible_text(fields);
UPDATE serials SET code = visible_text(code) WHERE code <> visible_text(code);
UPDATE stock_take_lines SET booked_serials = visible_text(booked_serials) WHERE booked_serials <> visible_text(booked_serials);
UPDATE stock_take_lines SET found_serials = visible_text(found_serials) WHERE found_serials <> visible_text(found_serials);
