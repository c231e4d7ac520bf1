/*
 * Lists the pages for counterparties, currencies, projects and subjects with the parameters each
 * one opens with. Ids and names come from the demo records handed in, so a page about one record
 * opens on one the demo holds; an empty object means the page is opened without parameters.
 */
import { visits } from '../every-page/visits.ts'

export default visits((demo) => {
  const project = { project_id: demo.project.id, project_name: demo.project.name }
  const customer = { customer_id: demo.customer.id, customer_name: demo.customer.name }
  const spending = { category_type: 'expendituretype' }
  // The merge and move pages get the category type together with the second-level subject's id and
  // name.
  const subject = { ...spending, category_id: demo.subSubject.id, category_name: demo.subSubject.name }

  return {
    commonClassifyManage: { category_type: 'customertype' },
    addCommonClassify: { category_type: 'customertype' },
    commonSelectCustomerClassify: { categoryType: 'customertype' },
    commonSelectShareholder: {},

    customerManage: {},
    addCustomer: {},
    addCustomerAddresss: {},
    selectCustomerAddress: {
      addressList: JSON.stringify([
        { consignee: '陈明', mobile: '13900000000', area_name_arr: ['上海市'], address: '澄心路8号' },
      ]),
    },
    customerDetail: customer,
    customerMerge: customer,

    currencyManage: {},
    commonSelectCurrency: {},
    addCurrency: {},

    sponsorManage: {},

    projectManage: {},
    addProject: {},
    projectDetail: project,

    billClassifyManage: spending,
    billSecondClassifyManage: { ...spending, parent_id: demo.subject.id, parent_name: demo.subject.name },
    addBillClassify: spending,
    billClassifyMerge: subject,
    billClassifyMove: subject,
  }
})
