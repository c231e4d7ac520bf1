/** `npm run bench` measures everything; `npm run bench server`, `app`, `stock` or `bulk` measures one part. */
import { availableParallelism, cpus } from 'node:os'
import makeDemoCompany from '../e2e/support/global-setup.ts'
import { measureApp } from './app.ts'
import { openBook } from './books.ts'
import { measureBulk } from './bulk.ts'
import { measureServer } from './server.ts'
import { measureStock } from './stock.ts'

const [only] = process.argv.slice(2)

async function measureGrowth() {
  const small = await openBook(1_000)
  try {
    const large = await openBook(100_000)
    try {
      if (only !== 'app') await measureServer(small, large)
      if (only !== 'server') await measureApp(large.server.url)
    } finally {
      await large.close()
    }
  } finally {
    await small.close()
  }
}

await makeDemoCompany()
console.log(`${availableParallelism()} cores of ${cpus()[0]?.model}, Node ${process.versions.node}. ✗ marks a miss.`)
if (!only || only === 'server' || only === 'app') await measureGrowth()
if (!only || only === 'stock') await measureStock()
if (!only || only === 'bulk') await measureBulk()
