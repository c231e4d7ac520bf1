/** For requests that supersede each other: `begin()` starts a round and gives a test for whether it is the latest. */
export function createRounds(): { begin(): () => boolean } {
  let latest = 0
  return {
    begin() {
      const round = ++latest
      return () => round === latest
    },
  }
}
