import { showToast } from '@/platform/dialogs'
import { reportError } from '@/platform/log'
import { masked } from '@/platform/masked'
import { choosePictures } from '@/platform/media'

type PictureChoice = NonNullable<Parameters<typeof choosePictures>[0]>
type Picture = Awaited<ReturnType<typeof choosePictures>>[number]

/** `choosePictures`, which also tells the user why a chosen picture can't be used. */
export const pickPictures: typeof choosePictures = choice =>
  choosePictures(choice).catch(thrown => {
    if (thrown?.reason !== 'cancelled')
      showToast(thrown?.reason === 'refused' ? thrown.message : '图片读取失败，请重新选择')
    throw thrown
  })

/**
 * Lets the user choose a picture and passes it to `upload`. Meanwhile an overlay keeps the owner's form from being
 * saved without it. Resolves to undefined when there is no picture.
 */
export async function uploadPicture<T>(
  choice: Pick<PictureChoice, 'from' | 'crop'>,
  upload: (picture: Picture) => Promise<T>,
): Promise<T | undefined> {
  let end = () => {}
  const onChosen = () => void masked('上传中', () => new Promise<void>(done => (end = done)))
  try {
    const [picture] = await pickPictures({ ...choice, count: 1, onChosen }).catch(thrown => {
      reportError('picture', thrown)
      return []
    })
    return picture && (await upload(picture))
  } finally {
    end()
  }
}
