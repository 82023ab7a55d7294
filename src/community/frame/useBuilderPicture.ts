import { $checkImageLoad } from '@/base/pictures'
import { checkCooperationImage } from '@/backend/community/builderTheme'
import { useAppStore } from '@/backend/store/appStore'
import { useLoad } from '@/shell/page/useLoad'

/** A picture of the active builder theme. Its URL is empty without a theme, and until the picture has loaded. */
export function useBuilderPicture(picture: Parameters<typeof checkCooperationImage>[0]) {
  const store = useAppStore()

  async function read() {
    const address = store.isCooperationTheme && (await checkCooperationImage(picture, ''))
    if (!address) return ''
    return $checkImageLoad(address).then(
      () => address,
      () => '',
    )
  }

  return useLoad(read, '', { key: () => [store.isCooperationTheme, store.constructionMainId] })
}
