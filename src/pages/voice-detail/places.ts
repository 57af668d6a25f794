import type { Component } from 'vue'
import type { TranscriptInfo } from '@/api/audioApi'
import type { Entry, View } from '@/composables/pageParts'
import type { HttpAnswer } from '@/qv-base/http/http'

export interface Action extends Entry {
  icon: string
  text: string
  run(): unknown
}

/** A source with its own loading or layout; the first that applies is taken. */
interface Kind extends Entry {
  /** Runs once after the permission check, instead of loading a recording. */
  init?(): Promise<unknown>
  /** Replaces the requests for record, transcript and cards, also after a switch. Returns whether it loaded. */
  load?(): Promise<boolean>
  /** Replaces the request for the transcript. */
  transcript?(): Promise<Pick<HttpAnswer<TranscriptInfo>, 'code' | 'data'>>
  /** Replaces header, tabs and their content; the player stays. */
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
