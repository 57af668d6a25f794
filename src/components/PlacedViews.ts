import { h, type FunctionalComponent } from 'vue'
import type { View } from '@/composables/pagePlaces'

/** What stands in one place of a page. Props are read here: when they change, nothing else is drawn anew. */
const PlacedViews: FunctionalComponent<{ views: readonly View[] }> = ({ views }) =>
  views.map(({ id, view, props }) => h(view, { key: id, ...props?.() }))
PlacedViews.props = ['views']

export default PlacedViews
