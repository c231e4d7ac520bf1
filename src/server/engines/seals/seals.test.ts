import { expect, test } from 'vitest'
import { now } from '@/server/db/clock'
import { projectRecords } from '@/server/db/master-records'
import { useTestServer } from '@/server/testing'
import { isSealed, sealBefore, sealProject, sealReason, sealRecords } from '.'

const server = useTestServer()

test('a date seals the days before it in its own book, on top of earlier dates and in place of later ones', async () => {
  const [{ book, caller }, other] = [await server.register(), await server.register()]
  const dates = () => sealRecords.all(book).map(({ beforeDate }) => beforeDate)
  for (const date of ['2024-01-01', '2024-06-30', '2024-06-30']) sealBefore(caller, date, '')

  expect(['2024-06-29', '2024-06-30'].map((date) => isSealed(book, { date }))).toEqual([true, false])
  expect(isSealed(other.book, { date: '2024-06-29' })).toBe(false)
  expect(dates()).toEqual(['2024-01-01', '2024-06-30'])
  expect(sealReason(book, { date: '2023-12-31' })).toContain('2024-06-30')
  sealBefore(caller, '2024-03-31', '')
  expect(dates()).toEqual(['2024-01-01', '2024-03-31'])
})

test("a project's seal freezes its documents of any date, and survives a new date", async () => {
  const { book, caller, userId } = await server.register()
  const project = projectRecords.insert(book, { name: '展会', creatorId: userId, createdAt: now() })
  sealProject(caller, project.id, '')
  sealBefore(caller, '2024-01-01', '')

  expect([project.id, null].map((projectId) => isSealed(book, { date: '2030-01-01', projectId }))).toEqual([
    true,
    false,
  ])
  const stranger = await server.register()
  expect(() => sealProject(stranger.caller, project.id, '')).toThrow('项目不存在')
})
