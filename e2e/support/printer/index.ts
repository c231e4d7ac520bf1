/** The simulated printer as a journey uses it. */
import type { App } from '../app.ts'
import { readLabels, readReceipts } from './paper.ts'
import { simulatePrinter, type Behaviour } from './simulator.ts'

/** Puts a printer within the phone's reach, now and after a reload. */
export async function switchOnPrinter({ browser }: App, behaviour: Behaviour = {}) {
  await browser.addInitScript(simulatePrinter, behaviour)
  await browser.evaluate(simulatePrinter, behaviour)
  const takeBytes = () => browser.evaluate(() => simulatedPrinter.writes.splice(0).flatMap(({ bytes }) => bytes))
  return {
    /** These three give what has arrived since the last of them was called. Wait for the app's message first. */
    takeBytes,
    receipts: async () => readReceipts(await takeBytes()),
    labels: async () => readLabels(await takeBytes()),
    attempts: () => browser.evaluate(() => simulatedPrinter.attempts.length),
    behave: (change: Behaviour) =>
      browser.evaluate((given) => void Object.assign(simulatedPrinter.behaviour, given), change),
    drop: () => browser.evaluate(() => simulatedPrinter.drop()),
  }
}

/** Connects a printer on the print management page, and stays there. */
export async function connectPrinter(app: App, behaviour?: Behaviour) {
  const printer = await switchOnPrinter(app, behaviour)
  await app.open('erpPrintManage')
  await app.tap('请选择打印机')
  await app.tap('模拟打印机')
  await app.says('打印机已连接')
  return printer
}
