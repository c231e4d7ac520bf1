/** A book's own fields: their definitions, and their values on records of any kind. */
export { customFieldRecords, fieldsOfChannels } from './definitions'
export { customFields, type CustomFieldRecord } from './tables'
export {
  customFieldsOf,
  customFieldSummaries,
  removeCustomFields,
  saveCustomFields,
  savingCustomFields,
  shownWith,
  storedValues,
  type SaveRules,
} from './values'
