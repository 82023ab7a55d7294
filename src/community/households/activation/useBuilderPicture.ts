import { ref } from 'vue'
import { $checkImageLoad } from '@/base/pictures'
import { checkCooperationImage } from '@/backend/community/builderTheme'

/** The URL of a picture of the builder's theme, once it has loaded. Empty without a theme or if it doesn't load. */
export function useBuilderPicture(name: Parameters<typeof checkCooperationImage>[0]) {
  const picture = ref('')

  async function find() {
    const address = await checkCooperationImage(name, '')
    if (address) await $checkImageLoad(address)
    picture.value = address
  }
  find().catch(() => undefined)

  return picture
}
