const FULL: unknown[] = ['SQLITE_FULL', 'SQLITE_IOERR_SHMSIZE', 'ENOSPC', 'EDQUOT']

export function isDiskFull(error: unknown): boolean {
  return error instanceof Error && (('code' in error && FULL.includes(error.code)) || isDiskFull(error.cause))
}
