import type { Review } from './reviews'
import type { Opportunity } from './sales/opportunities'
import type { VisitSketch } from './visits'

/** Visits by customer id that are only created on first access, so that ten thousand customers load fast. */
export const visitSketches = new Map<string, VisitSketch[]>()
/** What buyers have bought, if not a home: the kind of the building, by customer id. */
export const boughtKinds = new Map<string, string>()
/** What the sales module's record of a customer begins with, by customer id. */
export const salesSketches = new Map<string, Partial<Opportunity>>()
/** Whom a customer buys with jointly, by customer id: the name of the main customer. */
export const jointSketches = new Map<string, string>()
/** Answers that a review begins with, by visit id. */
export const answerSketches = new Map<string, Review['fields']>()
