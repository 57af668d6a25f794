/** Which component draws a configured card behind "更多". */
import { defineAsyncComponent, type Component } from 'vue'
import type { CardConfig } from './cardSettings'

export const cardTypeRegistry: Record<string, Component> = {
  vrz_cus_trajectory: defineAsyncComponent(() => import('./CustomerJourneyCard.vue')),
  vrz_cus_transaction: defineAsyncComponent(() => import('./TransactionInfoCard.vue')),
  vrz_cus_payment_collection: defineAsyncComponent(() => import('./PaymentReceivedCard.vue')),
}

/** The server may know kinds of cards that this version does not. */
export const isKnown = ({ type }: CardConfig) => Object.hasOwn(cardTypeRegistry, type)
