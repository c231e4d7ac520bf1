/** A browser cannot install a package. It can save one, for the user to open. */
import { saveFile } from './links'

export type InstallOutcome = 'installed' | 'saved'

export async function installPackage(content: Blob, source: URL): Promise<InstallOutcome> {
  const outcome = await saveFile(content, source.pathname.split('/').at(-1) || '簿翎舟安装包')
  if (outcome === 'cancelled') throw new Error('The package was not saved')
  return 'saved'
}
