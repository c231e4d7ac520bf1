/**
 * An iPhone zooms in on each field that is tapped, and stays so, unless the page has a greatest scale. A pinch
 * still works there, but would not on Android, so only iPhones get one.
 */
import { isIos } from './device/system'

const viewport = document.querySelector<HTMLMetaElement>('meta[name=viewport]')
if (viewport && isIos()) viewport.content += ', maximum-scale=1'
