/*
 * Keeps the reception desk's page routes in one place, with helpers that read a route's query,
 * change it and open the visit form. formUrl builds an address without navigating, and openForm
 * goes there.
 */
import { openPage, pageUrl, queryTexts, splitUrl } from '@/platform/pages'

const pages = '/qvapp-reception/receptionPages'

export const deskPages = {
  form: `${pages}/visitorRegister/edit`,
  input: `${pages}/visitorRegister/input`,
  auto: `${pages}/visitorRegister/auto`,
  matching: `${pages}/matching/index`,
  hiddenMatching: `${pages}/matching/repeIndex`,
  checkIn: `${pages}/codeToCheckIn/checkIn`,
  checkInList: `${pages}/codeToCheckIn/checkInList`,
  print: `${pages}/print/index`,
}

export type DeskQuery = Record<string, string | undefined>

/**
 * withQuery spreads this result before its new values, so a given key replaces the one already in
 * the url.
 */
export const queryOf = (url: string): DeskQuery => queryTexts(splitUrl(url).query)

/** Sets keys of a route's query; `undefined` removes one. */
export const withQuery = (url: string, values: Record<string, unknown>) =>
  pageUrl(`/${splitUrl(url).route}`, { ...queryOf(url), ...values })

export const formUrl = (query: Record<string, unknown>) => pageUrl(deskPages.form, query)

export const openForm = (query: Record<string, unknown>) => openPage(formUrl(query))

/** Emitted when the visit form has saved a record or a draft. */
export const visitSavedEvent = 'deskVisitSaved'
/**
 * Adds the event to the platform's event map, which types it as carrying no data.
 */
declare module '@/platform/events' {
  interface Events {
    [visitSavedEvent]: undefined
  }
}
