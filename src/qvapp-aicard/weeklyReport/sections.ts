/** The report's sections and their cards. A card's interpretation number is its place among all ten. */
import type { Component } from 'vue'
import AudioInfoCard from './components/AudioInfoCard.vue'
import ConsultManageCard from './components/ConsultManageCard.vue'
import DemandFirstCard from './components/DemandFirstCard.vue'
import SpeechFirstCard from './components/SpeechFirstCard.vue'
import SpeechSecondCard from './components/SpeechSecondCard.vue'
import SpeechThirdCard from './components/SpeechThirdCard.vue'
import VisitInfoCard from './components/VisitInfoCard.vue'

/**
 * The order is part of the data: moving or inserting a row gives later cards the interpretations
 * of others. New cards belong at the end unless the numbers change everywhere.
 */
const cards: [section: string, component: Component, type?: string][] = [
  ['visitCus', VisitInfoCard],
  ['audioCover', AudioInfoCard],
  ['saleMange', ConsultManageCard],
  ['demandRate', DemandFirstCard],
  ['demandRate', SpeechSecondCard, 'demand'],
  ['demandRate', SpeechThirdCard, 'demand'],
  ['scriptRate', SpeechFirstCard],
  ['scriptRate', SpeechSecondCard, 'speech'],
  ['scriptRate', SpeechThirdCard, 'speech'],
  ['scriptRate', SpeechThirdCard, 'revisit'],
]
/**
 * A Set keeps the order of first appearance, so the ten rows yield five section names in report
 * order.
 */
export const allSections = [...new Set(cards.map(([section]) => section))]

/**
 * Numbers are given before filtering: choosing only "scriptRate" yields cards 7 to 10, not 1 to 4.
 * An empty selection yields no slides.
 */
export const slidesOf = (selected: string[]) =>
  cards
    .map(([section, component, type], index) => ({
      section,
      component,
      props: type ? { type } : {},
      reportType: index + 1,
    }))
    .filter(slide => selected.includes(slide.section))
