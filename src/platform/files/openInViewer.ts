import { showLayerView } from '../layerView'

export interface ViewedFile {
  name: string
  type: string
  data: Blob
}

const viewTypes: [RegExp, ViewKind][] = [
  [/^image\/(?!heic)/, 'picture'],
  [/^audio\/(?!amr)/, 'audio'],
  [/^video\//, 'video'],
  [/^application\/pdf$/, 'pdf'],
  [/^text\/(?!html)|^application\/(json|xml)$/, 'text'],
]
export type ViewKind = 'picture' | 'audio' | 'video' | 'pdf' | 'text'

function viewKindOf(type: string): ViewKind | undefined {
  const kind = viewTypes.find(([pattern]) => pattern.test(type))?.[1]
  // iPhones draw only the first page inside another page.
  const hasPdf = navigator.pdfViewerEnabled && !/iPhone|iPad/.test(navigator.userAgent)
  return kind === 'pdf' && !hasPdf ? undefined : kind
}

/** False: a browser has no view for this kind of file. */
export async function openInViewer(file: ViewedFile, save?: () => void): Promise<boolean> {
  const kind = viewKindOf(file.type)
  if (!kind) return false
  if (kind === 'picture') {
    const { openPreview } = await import('../media/preview')
    const images = [URL.createObjectURL(new Blob([file.data], { type: file.type }))]
    openPreview({ images, menu: save && { items: ['保存图片'], onChoose: save } })
    return true
  }
  const { default: FileViewer } = await import('./FileViewer.vue')
  showLayerView(FileViewer, { ...file, kind, onSave: save })
  return true
}

/** Texts from office programs in China are often GBK. `data` may end within a character. */
export async function readText(data: Blob) {
  const bytes = await data.arrayBuffer()
  try {
    return new TextDecoder('utf-8', { fatal: true }).decode(bytes, { stream: true })
  } catch {
    return new TextDecoder('gb18030').decode(bytes)
  }
}
