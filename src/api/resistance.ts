/** Resistance points, which the data board and the data cards each load from their own service. */
export interface ResistancePointRow {
  className: string
  category?: string | null
  /** How many customers raised it, and their share in percent. */
  cusNumber?: number
  rate?: number
}

/** A passage of a recording in which a customer raised a resistance point. */
export interface ResistanceText {
  audioId: string
  cusName?: string
  cusPhone?: string
  text?: string
}
