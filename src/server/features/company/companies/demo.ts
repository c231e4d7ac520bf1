import { randomUUID } from 'node:crypto'
import { UserServiceUrl } from '@/domain/services'
import { demoStep } from '@/server/demo'
import {
  addEmployeeWithLogin,
  BOOKKEEPER_ROLE,
  createCompany,
  hashPassword,
  roleRecords,
} from '@/server/engines/access'

export default [
  // The owner also keeps the books of a friend's company.
  demoStep('finish', async ({ owner }) => {
    const { UserName: mobile, CompanyId: company_id } = owner.info
    const { book } = createCompany(owner.book.db, {
      name: '苏州远帆贸易有限公司',
      phone: mobile.replace(/\d{4}$/, '8866'),
      ownerName: '陆远帆',
      passwordHash: await hashPassword(randomUUID()),
    })
    const role = roleRecords.all(book).find((each) => each.name === BOOKKEEPER_ROLE.name)
    if (role) addEmployeeWithLogin(book, { name: owner.caller.employee.name, mobile, roleId: role.id })
    await owner.ok(UserServiceUrl, { action: 'SetDefaultCompany', company_id })
  }),
]
