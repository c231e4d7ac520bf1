/** Captions by tab name, in screen order. A tab whose caption is `false` is left out. */
export type TabTitles<Name extends string> = Record<Name, string | false>

export interface Tab<Name extends string = string> {
  name: Name
  title: string
}

export function listTabs<Name extends string>(titles: TabTitles<Name>): Tab<Name>[] {
  const tabs: Tab<Name>[] = []
  for (const name in titles) {
    const title: string | false = titles[name]
    if (title !== false) tabs.push({ name, title })
  }
  return tabs
}
