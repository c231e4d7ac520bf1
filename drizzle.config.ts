import { defineConfig } from 'drizzle-kit'

export default defineConfig({
  dialect: 'sqlite',
  casing: 'snake_case',
  schema: './src/server/{db/tables/*,engines/*/tables,features/*/*/tables}.ts',
  out: './src/server/db/migrations',
})
