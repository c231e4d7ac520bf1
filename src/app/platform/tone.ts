/** The colours that a status, an amount or a tile can take: `data-tone` in the theme. */
export type Tone = 'primary' | 'success' | 'danger' | 'warning' | 'purple' | 'teal' | 'muted'
