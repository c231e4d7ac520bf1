/**
 * Which days are worked. The official calendar, which also moves weekends, comes out only weeks before its year. Until
 * then the law's own days off count.
 */
import chineseDays from 'chinese-days'
import calendar from 'chinese-days/dist/chinese-days.json'
import dayjs from 'dayjs'
import { addDays } from '@/domain/dates'

const WEEKEND = [0, 6]
const isWeekend = (date: string) => WEEKEND.includes(dayjs(date).day())

/** Reads the official calendar itself, because the package's own test is a day out west of Greenwich. */
export function isWorkingDay(date: string): boolean {
  if (date in calendar.workdays) return true
  if (date in calendar.holidays || isWeekend(date)) return false
  const year = dayjs(date).year()
  const isPublished = `${year}-10-01` in calendar.holidays
  return isPublished || !statutoryDaysOff(year).has(date)
}

/** A holiday on a weekend is made up for on the next working day. */
function statutoryDaysOff(year: number): Set<string> {
  const daysOff = new Set<string>()
  for (const holiday of statutoryHolidays(year)) {
    let day = holiday
    while (isWeekend(day) || daysOff.has(day)) day = addDays(day, 1)
    daysOff.add(day)
  }
  return daysOff
}

function statutoryHolidays(year: number): string[] {
  const fixed = ['01-01', tombSweepingDay(year), '05-01', '05-02', '10-01', '10-02', '10-03']
  const springFestival = fromLunar(year, '01-01')
  return [
    ...fixed.map((day) => `${year}-${day}`),
    ...[-1, 0, 1, 2].map((days) => addDays(springFestival, days)),
    fromLunar(year, '05-05'),
    fromLunar(year, '08-15'),
  ]
}

/** Without a time, the package would take the date for one of Greenwich. */
function fromLunar(year: number, day: string): string {
  return chineseDays.getSolarDateFromLunar(`${year}-${day}T00:00`).date
}

/** Until 2099. The package's own date is a day out west of Greenwich. */
function tombSweepingDay(year: number): string {
  const yearOfCentury = year % 100
  return `04-0${Math.floor(yearOfCentury * 0.2422 + 4.81) - Math.floor(yearOfCentury / 4)}`
}
