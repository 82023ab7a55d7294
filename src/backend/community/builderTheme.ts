import { recordsOf } from '@/base/data'
import { EnvConfig } from '@/base/env'
import { latestOnly } from '@/base/latestOnly'
import { parseRecord, storePlain } from '@/base/storage'
import { deviceFiles } from '@/device/storage/files'
import type { BuilderTheme } from '../endpoints/communities'
import { url } from '../http'
import { useAppStore } from '../store/appStore'

/** Identifies one version of a builder's theme files. */
type Builder = Pick<BuilderTheme, 'ConstructionMainId' | 'ConstructionBackgroundImgVersion'>

const pictures = [
  'builderSplash.webp',
  'background.webp',
  'banner.webp',
  'barcodeLogo.webp',
  'indexLogo.webp',
  'serialOpenBg.webp',
  'serialOpenLogo.webp',
] as const

const styleSheet = 'css/_variable.css'
const linkId = '_variable'

const pathOf = ({ ConstructionMainId }: Builder, file: string) =>
  url`Library/Cache/cooperationBuilder/${ConstructionMainId}/` + file

const find = (builder: Builder, file: string) => deviceFiles.find(pathOf(builder, file))

/** Theme files are downloaded from the theme host only. */
const download = (builder: Builder, file: string) =>
  deviceFiles
    .download(EnvConfig.BuilderAssetsUrl + url`${builder.ConstructionMainId}/` + file, pathOf(builder, file))
    .catch(() => undefined)

/** Downloads the theme's files and returns the style sheet's URL. */
async function downloadAll(builder: Builder) {
  const downloads = pictures.map(async (picture) => {
    const file = `img/${picture}`
    // If a download fails, delete the image of the older version instead of showing it.
    if (!(await download(builder, file))) await deviceFiles.remove(pathOf(builder, file)).catch(() => undefined)
  })
  const [address] = await Promise.all([download(builder, styleSheet), ...downloads])
  return address
}

const readBuilder = <T extends Builder>(key: string) => {
  const record = parseRecord<T>(localStorage.getItem(key))
  return record?.ConstructionMainId ? record : null
}
const readTheme = () => readBuilder<BuilderTheme>('cooperationBuilder')
const readVersions = () => parseRecord<Record<string, string | undefined>>(localStorage.getItem('assetsVersionMap'))

export const claimTheme = latestOnly()
export const claimResidence = latestOnly()

function insertCssStyle(address: string) {
  const before = document.getElementById(linkId)
  if (before?.getAttribute('href') === address) return
  before?.remove()
  document.head.append(Object.assign(document.createElement('link'), { id: linkId, rel: 'stylesheet', href: address }))
}

function tellStore(theme: BuilderTheme | null) {
  const store = useAppStore()
  store.isCooperationTheme = theme !== null
  store.cooperationIcons = recordsOf(theme?.Icons)
  store.edition = theme?.Edition ?? 0
  store.constructionMainId = theme?.ConstructionMainId ?? 0
  store.communityId = theme?.CommunityId ?? ''
}

function show(theme: BuilderTheme, address: string) {
  insertCssStyle(address)
  tellStore(theme)
}

/** Downloads a theme's files, then applies it. A theme without a style sheet isn't applied. */
export async function setBuilderEnv(theme: BuilderTheme, isCurrent = claimTheme()) {
  const { ConstructionMainId: id, ConstructionBackgroundImgVersion: version } = theme
  const isComplete = readVersions()?.[id] === version
  const address = (isComplete && (await find(theme, styleSheet))) || (await downloadAll(theme))
  if (!isCurrent()) return
  if (!address) return removeBuilderEnv()
  storePlain('assetsVersionMap', { ...readVersions(), [id]: version })
  storePlain('cooperationBuilder', theme)
  show(theme, address)
}

/** Reapplies the last theme if its style sheet is still cached. */
export async function restoreBuilderEnv(isCurrent = claimTheme()) {
  const theme = readTheme()
  const address = theme && (await find(theme, styleSheet))
  if (!isCurrent()) return
  if (address) show(theme, address)
  else removeBuilderEnv()
}

export function removeBuilderEnv() {
  claimTheme()
  localStorage.removeItem('cooperationBuilder')
  document.getElementById(linkId)?.remove()
  tellStore(null)
}

/** The URL of a theme image; defaults to the active theme. */
export async function checkCooperationImage(
  picture: (typeof pictures)[number],
  fallback: string,
  builder: Builder | null = readTheme(),
) {
  if (!builder) return fallback
  const file = `img/${picture}`
  return (await find(builder, file)) ?? (await download(builder, file)) ?? fallback
}

/** The builder of the default community, whose splash image shows at start-up whichever community is selected. */
export const getResidenceBuilder = () => readBuilder('residenceBuilder')

/** Shows the last theme at a start, if it is that of the default community, which each start selects. */
export function restoreResidenceTheme() {
  const theme = readTheme()
  if (!theme || theme.ConstructionMainId !== getResidenceBuilder()?.ConstructionMainId) return
  tellStore(theme)
  void restoreBuilderEnv()
}

export function setResidenceBuilder({ ConstructionMainId, ConstructionBackgroundImgVersion }: Builder) {
  claimResidence()
  storePlain('residenceBuilder', { ConstructionMainId, ConstructionBackgroundImgVersion })
}

export function removeResidenceBuilder() {
  claimResidence()
  localStorage.removeItem('residenceBuilder')
}
