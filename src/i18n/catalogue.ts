export type Entry = string | string[] | { [name: string]: Entry }

/** The content of one file with texts, such as zhTW.json. */
export type Catalogue = Record<string, Entry>

/** The key paths of a catalogue's texts: `General.Ok`, `General.NavOptions[2]`. */
export type TextKey<Group> = Group extends unknown
  ? {
      [Name in keyof Group & string]: Group[Name] extends string
        ? Name
        : Group[Name] extends string[]
          ? `${Name}[${number}]`
          : `${Name}.${TextKey<Group[Name]>}`
    }[keyof Group & string]
  : never

/** The key paths of a catalogue's arrays: `General.NavOptions`. */
export type ListKey<Group> = Group extends string
  ? never
  : {
      [Name in keyof Group & string]: Group[Name] extends string[] ? Name : `${Name}.${ListKey<Group[Name]>}`
    }[keyof Group & string]

const child = (entry: Entry | undefined, name: string) =>
  typeof entry !== 'object' ? undefined : Array.isArray(entry) ? entry[Number(name)] : entry[name]

/** Looks a key path up in each catalogue in turn, so several files can add keys to the same section. */
export function findEntry(catalogues: Catalogue[], key: string): Entry | undefined {
  const names = key.replace(/\[(\d+)]$/, '.$1').split('.')
  for (const catalogue of catalogues) {
    const entry = names.reduce(child, catalogue)
    if (entry !== undefined) return entry
  }
}
