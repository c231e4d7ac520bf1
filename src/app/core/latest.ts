/** For requests that supersede each other: `begin()` starts a round and gives a test of whether it is still the latest. */
export function createRounds(): { begin(): () => boolean } {
  let latest = 0
  return {
    begin() {
      const round = ++latest
      return () => round === latest
    },
  }
}
