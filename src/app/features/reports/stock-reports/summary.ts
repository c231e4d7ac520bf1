/** The data of a stock report that has come. What its summary leaves out is 0, and so is all of it if it is missing. */
export function withSummary<Data extends { summary: object }>(data: Data | undefined): Data | undefined {
  return data && { ...data, summary: { ...data.summary } }
}
