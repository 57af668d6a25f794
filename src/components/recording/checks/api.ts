/*
 * Fetches what the models found in one recording and describes the nested answer: model, then
 * named group, then speech item with its hits.
 */
import { GET } from '@/qv-base/http/http'
import { servicePrefixes } from '@/qv-base/http/servicePrefixes'

/** What the models found in a recording. */
export interface NlpModelResult {
  /** 1 to 4, see `modelTypeLabels`. */
  modelCategory: number | string
  modelId: string
  modelName: string
  modelVersion?: string
  child: { name: string; child: SpeechItem[] }[]
}
export interface SpeechItem {
  id: string
  name: string
  hitItemList: { beginTime: number; endTime?: number; hitId: string; matches: string[]; feedback?: unknown }[]
}

/**
 * The id is encoded so that a slash or question mark in it stays within its path segment.
 */
export const getAudioNlpResult = (audioId: string) =>
  GET<NlpModelResult[]>({
    url: `${servicePrefixes.VORANE_AUDIO}/app/audio/nlp-result/${encodeURIComponent(audioId)}`,
  })
