/**
 * Ends a command that runs on an unsuitable Node, as npm would then leave out binaries that the build needs. Even the
 * Node 12 that Ubuntu 22.04 brings can read this file.
 */
const [major = 0, minor = 0] = process.versions.node.split('.').map(Number)
const isSuitable = major > 22 || (major === 22 && minor >= 12) || (major === 20 && minor >= 19)
if (!isSuitable) {
  console.error(`Node ${process.version} is too old. Install the LTS version from https://nodejs.org, and try again.`)
  process.exit(1)
}
