import { eq } from 'drizzle-orm'
import { TODO_GROUP, type TodoGroupId } from '@/domain/audit'
import type { Cents } from '@/domain/money'
import { recordOf } from '@/domain/records'
import { shortcutCountProblem } from '@/domain/shortcuts'
import {
  financeSummaryActions,
  homeActions,
  OPEN_FIGURES,
  STOCK_FIGURES,
  stockSummaryActions,
} from '@/protocol/shell/home'
import { contactsOf } from '@/server/config'
import { refuse } from '@/server/db/refusal'
import { todoGroups } from '@/server/engines/audit'
import { figureFor, figureFormat } from '@/server/engines/figures'
import { action, publicAction } from '@/server/http/action'
import { homeShortcuts } from './tables'

const less = (from?: Cents, taken?: Cents) => (from === undefined || taken === undefined ? undefined : from - taken)

export const getFinanceStatisticSummary = action(financeSummaryActions.GetFinanceStatisticSummary, {
  right: 'none',
  run(caller) {
    const shown = figureFormat(caller.book)
    const inflow = figureFor(caller, 'total_in_amount')
    const outflow = figureFor(caller, 'total_out_amount')
    const income = figureFor(caller, 'month_income_amount')
    const expenditure = figureFor(caller, 'month_expenditure_amount')
    const waiting = todoGroups(caller)
    const countOf = (id: TodoGroupId) => waiting.find((group) => group.nav_id === id)?.todo_count ?? 0
    return {
      StatisticSummary: {
        total_profit: shown(less(inflow, outflow)),
        total_in_amount: shown(inflow),
        total_out_amount: shown(outflow),
        month_income_amount: shown(income),
        month_expenditure_amount: shown(expenditure),
        month_profit: shown(less(income, expenditure)),
        ...recordOf(OPEN_FIGURES, (figure) => shown(figureFor(caller, figure))),
        todo_count: countOf(TODO_GROUP.Audits),
        peding_count: waiting.reduce((sum, group) => sum + group.todo_count, 0),
        message_count: countOf(TODO_GROUP.Notices),
      },
    }
  },
})

export const getStockSummary = action(stockSummaryActions.GetStockSummary, {
  right: 'none',
  run(caller) {
    const shown = figureFormat(caller.book)
    return recordOf(STOCK_FIGURES, (figure) => shown(figureFor(caller, figure)))
  },
})

export const getAppFunctionList = action(homeActions.GetAppFunctionList, {
  right: 'none',
  run: ({ db, user }) => ({
    function_list: db.select().from(homeShortcuts).where(eq(homeShortcuts.userId, user.id)).get()?.shortcuts ?? [],
  }),
})

/** The menu lives in the app, which drops an id that it does not know, so ids are stored as they come. */
export const saveAppFunction = action(homeActions.SaveAppFunction, {
  right: 'none',
  run({ db, user }, { function_list: shortcuts }) {
    const problem = shortcutCountProblem(shortcuts.length)
    if (problem) refuse(problem)
    if (new Set(shortcuts.map((shortcut) => shortcut.module_id)).size < shortcuts.length) refuse('常用功能不能重复')
    db.insert(homeShortcuts)
      .values({ userId: user.id, shortcuts })
      .onConflictDoUpdate({ target: homeShortcuts.userId, set: { shortcuts } })
      .run()
  },
})

export const getCustomerService = publicAction(homeActions.GetCustomerService, {
  run: ({ config }) => ({ CustomerService: contactsOf(config) }),
})
