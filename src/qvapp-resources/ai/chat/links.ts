import { pageUrl } from '@/platform/pages'
import { buildVoiceDetailRoute } from '@/utils/voiceDetailRoute'

export type LinkItem = Partial<
  Record<'id' | 'name' | 'phone' | 'audioId' | 'fileName' | 'visitId' | 'cusName', string>
>

interface LinkKind {
  /** A customer shows a face instead. */
  icon?: string
  label: keyof LinkItem
  route(item: LinkItem): string
}

export const visitRoute = (id?: string) =>
  pageUrl('/qvapp-aicard/visitorDetail/customer', { id, hasServiceScore: 'true' })

/** The records that an answer can link to, by the list's `subType`. */
export const linkKinds = new Map<string, LinkKind>([
  ['customer', { label: 'name', route: ({ id }) => pageUrl('/qvapp-customer/detail/index', { id }) }],
  [
    'audio',
    {
      icon: 'link',
      label: 'fileName',
      route: ({ audioId, visitId }) => buildVoiceDetailRoute({ id: audioId, visitId }),
    },
  ],
  ['visit', { icon: 'clipboard', label: 'cusName', route: ({ visitId }) => visitRoute(visitId) }],
])
