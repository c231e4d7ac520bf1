import { bookCreated } from '../access'
import { sendNotice } from '.'
import { clearsTable } from '../book-data'
import { notices } from './tables'

const WELCOME = {
  title: '欢迎使用簿翎舟',
  text: [
    '您的账套已经建好，常用的收支科目和现金账户也已备齐。',
    '建议先添加支付账户并填写期初余额，再从首页的“+”记下第一笔账。',
    '需要多人记账时，可以添加员工，并为他们分配角色和审核流程。',
  ].join('\n'),
}

export default [
  bookCreated.add((book, owner) => sendNotice(book, [owner.id], WELCOME)),
  clearsTable('settings', '通知消息', notices),
]
