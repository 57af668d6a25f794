/** Card templates, which the app calls methods. */
import { GET, POST, type HttpRequestOptions } from '@/qv-base/http/http'
import { servicePrefixes } from '@/qv-base/http/servicePrefixes'
import type { BoardCard, BoardCardGroup } from '../dataQuantum/card'

export interface FeaturedMethod {
  templateId: string
  title: string
  labels: string
  picture: string
  authorName: string
  authorInfo: string
  /** A picture with the full description. */
  content: string
}

export interface MethodSummary {
  templateId: string
  templateName: string
  updateTime: string
  /** The board shows this method. */
  hasUse: boolean
}

export interface CardTemplate {
  /** Absent until a new method has been saved. */
  templateId?: string
  templateName: string
  hasUse: boolean
  cardGroupVOList: BoardCardGroup[]
}

const card = `${servicePrefixes.QUANTUM}/card`
const byId = <T>(path: string, templateId: string, isChange = false) =>
  GET<T>({ url: `${card}${path}/${encodeURIComponent(templateId)}`, params: { templateId }, isChange })

export const methodApi = {
  getFeatured: () => GET<FeaturedMethod>({ url: `${card}/method/featured` }),
  getMine: (options?: HttpRequestOptions) => GET<MethodSummary[]>({ url: `${card}/method/mine`, ...options }),
  apply: (templateId: string) => byId('/sync/sys/template', templateId, true),
  getTemplate: (templateId: string) => byId<CardTemplate>('/template', templateId),
  saveTemplate: (params: CardTemplate) =>
    POST({ url: `${card}/template/save`, params, isFormatParams: true }),
  getCatalogue: () => GET<BoardCard[]>({ url: `${card}/catalogue` }),
  sendFeedback: (content: string) => POST({ url: `${card}/feedback`, params: { content } }),
}
