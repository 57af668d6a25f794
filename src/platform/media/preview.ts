import { chooseAction } from '../dialogs'
import { openPopup } from '../dialogs/popup'
import PicturePreview from './PicturePreview.vue'

export interface Preview {
  images: string[]
  startPosition?: number
  loop?: boolean
  showIndex?: boolean
  menu?: { items: string[]; onChoose(item: number, picture: number): void }
}

export function openPreview({
  images,
  startPosition = 0,
  loop = false,
  showIndex = false,
  menu,
}: Preview): void {
  void openPopup<void>(PicturePreview, undefined, finish => ({
    images,
    startPosition,
    loop,
    showIndex,
    'onUpdate:show': (show: boolean) => show || finish(),
    async onMenu(picture: number) {
      if (!menu?.items.length) return
      const item = await chooseAction(menu.items).catch(() => -1)
      if (item >= 0) menu.onChoose(item, picture)
    },
  }))
}
