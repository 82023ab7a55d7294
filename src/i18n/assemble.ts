/**
 * Merges the sections of several files into one catalogue; if two files share a section name, the
 * later one replaces the whole section.
 */
export type Entry = string | string[] | { [name: string]: Entry }
export type Catalogue = Record<string, Entry>

export const assemble = (files: Record<string, Catalogue>): Catalogue =>
  Object.values(files).reduce((catalogue, sections) => ({ ...catalogue, ...sections }), {})
