import type { VisitSketch } from './visits'

/** Visits by customer id that are only created on first access, so that ten thousand customers load fast. */
export const visitSketches = new Map<string, VisitSketch[]>()
