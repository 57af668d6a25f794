import type { Component } from 'vue'
import type { TranscriptInfo } from '@/api/audioApi'
import { createPlaces as createPagePlaces, type Entry } from '@/composables/pagePlaces'
import type { HttpAnswer } from '@/qv-base/http/http'
import type { VoiceDetail } from './context'

/** A component; it takes the context, no props. */
export interface View extends Entry {
  view: Component
}
export interface Action extends Entry {
  icon: string
  text: string
  run(): unknown
}

/** A source that loads or looks in its own way; the first that applies is taken. */
export interface Kind extends Entry {
  /** In place of loading a recording, once: what follows the permissions when the page opens. */
  init?(): Promise<unknown>
  /** In place of asking for the record, its transcript and cards, also after a switch; answers whether it loaded. */
  load?(): Promise<boolean>
  /** In place of the request for the transcript. */
  transcript?(): Promise<Pick<HttpAnswer<TranscriptInfo>, 'code' | 'data'>>
  /** In place of header, tabs and their content; the player stays. */
  body?: Component
}

export interface Places {
  /** Entries of the menu at the top right. */
  menu: Action
  /** Between header and tabs: the customer, reminders. */
  cards: View
  /** What a tab shows: 0 "原文", 1 "总结". The first that applies is taken. */
  tabs: View & { tab: 0 | 1 }
  /** Rows over the transcript, inside its tab. */
  tools: View
  /** Small round buttons over the page, above the player. */
  floats: View
  /** Sheets and dialogs. They stay mounted, so open them by state or command and load what is heavy when it opens. */
  popups: View
  kinds: Kind
}

export const definePart = (setup: (detail: VoiceDetail) => void) => setup

export const createPlaces = () => createPagePlaces<Places>()
