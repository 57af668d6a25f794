import { IconChevronLeft, IconCircleXFilled, IconSquare, IconSquareCheckFilled } from '@tabler/icons-vue'
import { h, shallowReactive, type Component } from 'vue'
import { logNote, reportError } from '@/platform/log'

/** The login's own. All others are a tenth of what a start would load: they come while somebody signs in. */
const icons = shallowReactive<Record<string, Component>>({
  back: IconChevronLeft,
  square: IconSquare,
  'square-check-fill': IconSquareCheckFilled,
  'circle-close-fill': IconCircleXFilled,
})
const onItsWay = () => h('svg')
let unknown: Component = onItsWay
let loading: Promise<unknown> | undefined

export const loadIcons = () =>
  (loading ??= import('./icons').then(
    ({ iconTable }) => {
      unknown = iconTable.unknown
      Object.assign(icons, iconTable)
    },
    thrown => {
      loading = undefined
      reportError('icons', thrown)
    },
  ))

const reported = new Set<string>()

/** The icon of a name; "icon-x" means "i-hlv-x", and both may also name a common icon "x". */
export function iconOf(name: string): Component {
  const plain = name.replace(/^(i-hlv-|icon-)/, '')
  const icon = [name, 'i-hlv-' + plain, plain].find(key => key in icons)
  if (icon) return icons[icon]
  if (unknown === onItsWay) void loadIcons()
  else if (!reported.has(name)) {
    reported.add(name)
    logNote('no icon of this name', name)
  }
  return unknown
}
