/*
 * Draws a poster from described content and lets the user swap its background for a picture from
 * the album. Both paths write to `file`: loading draws the kept content, while a replacement draws
 * a changed copy and keeps it only once the drawing has succeeded.
 */
import { promiseTimeout } from '@vueuse/core'
import { reactive } from 'vue'
import { useLoad } from '@/composables/useLoad'
import { useSubmit } from '@/composables/useSubmit'
import { showToast } from '@/platform/dialogs'
import { choosePictures, compressPicture } from '@/platform/media'
import { failureText } from '@/qv-base/http/failure'
import { loadPosterFonts, makePoster, type PosterContent } from '../qvappPage/pages/dayShare/poster'

/** `file` holds the poster's path; it is empty when `describe` finds nothing to draw. */
export function usePoster(
  describe: () => Promise<PosterContent | undefined>,
  onReplaced?: (path: string) => unknown,
) {
  let content: PosterContent | undefined
  const file = useLoad(
    async () => {
      void loadPosterFonts()
      // Described once and then reused, so a reload keeps a replaced background. An undefined
      // result is asked for again.
      content ??= await describe()
      return content && makePoster(content)
    },
    { fallbackError: '海报生成失败' },
  )

  const { submit: replaceImg, busy } = useSubmit(async () => {
    // Outside the `try`, so a failure to pick a picture is not reported as a failed drawing.
    const [picked] = await choosePictures({ count: 1, from: 'album', size: 'original' })
    try {
      const bgUrl = await compressPicture(picked.path, { quality: 100, width: 1080 })
      await promiseTimeout(200)
      const chosen = { ...content!, bgUrl }
      file.data = await makePoster(chosen)
      // The poster is drawn again after an upload without an answer.
      content = chosen
    } catch (error) {
      // Returns before `onReplaced`, so a picture that could not be drawn is not passed on.
      return showToast(failureText(error, '海报生成失败'))
    }
    // Gets the path of the picked picture, not of the compressed one used for drawing.
    await onReplaced?.(picked.path)
  })

  return reactive({ file, replaceImg, busy })
}
