/** A browser cannot install a package. It can save one, for the user to open. */
import { saveFile } from './links'

export type InstallOutcome = 'installed' | 'saved'

export async function installPackage(content: Blob, source: URL): Promise<InstallOutcome> {
  saveFile(content, source.pathname.split('/').at(-1) || '簿翎舟安装包')
  return 'saved'
}
