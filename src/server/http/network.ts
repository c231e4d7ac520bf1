const GROUPS = 8
const NETWORK_GROUPS = 4

/**
 * The address by which a client is counted. A single machine has all the IPv6 addresses of its /64 to itself, so those
 * count as one.
 */
export function networkOf(ip: string): string {
  if (!ip.includes(':')) return ip
  const mapped = /^::ffff:([\d.]+)$/i.exec(ip)?.[1]
  if (mapped) return mapped
  const [head = [], tail] = ip.split('::').map((part) => part.split(':').filter(Boolean))
  const zeros = tail ? Array<string>(Math.max(0, GROUPS - head.length - tail.length)).fill('0') : []
  const network = [...head, ...zeros, ...(tail ?? [])].slice(0, NETWORK_GROUPS)
  return `${network.map((group) => parseInt(group, 16).toString(16)).join(':')}::/64`
}
