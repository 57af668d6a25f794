/*
 * Builds a toolbar list by passing it through registered providers, each paired by name with the
 * strategy that places its menus. Each step receives the list that the previous one returned, so
 * the order of registration decides the result. The strategies return new lists and skip types
 * that are already there, which lets a menu keep its place from an earlier run. At the end the
 * visibility limit decides which menus show.
 */
import type { ToolbarMenu } from './menus'

export interface MenuProvider<Context> {
  shouldApply(context: Context): boolean | Promise<boolean>
  getMenus(context: Context): Offer | Promise<Offer>
}
/**
 * An offer of nothing becomes an empty list, and the strategy still runs with it, so a provider
 * can hide or remove menus without adding one.
 */
type Offer = ToolbarMenu | ToolbarMenu[] | undefined | void

/** Where a provider's menus go. The given list stays as it is. */
export type InsertionStrategy = (list: readonly ToolbarMenu[], menus: readonly ToolbarMenu[]) => ToolbarMenu[]

const has = (list: readonly ToolbarMenu[], type: string) => list.some(menu => menu.type === type)

export const insertAt =
  (position: number): InsertionStrategy =>
  (list, menus) => {
    const next = [...list]
    menus.forEach((menu, index) => {
      // A skipped menu still uses up its index: [a, b, c] at position 2 with [x, y] gives a b x y
      // c, but with [a, y] it gives a b c y.
      if (!has(next, menu.type)) next.splice(position + index, 0, menu)
    })
    return next
  }

export const prepend: InsertionStrategy = (list, menus) => {
  const next = [...list]
  // Going backwards, unshift leaves the offered menus in their own order.
  for (const menu of [...menus].reverse())
    if (!next.some(other => other.type === menu.type || (menu.id && other.id === menu.id))) next.unshift(menu)
  return next
}

export const append: InsertionStrategy = (list, menus) =>
  menus.reduce<ToolbarMenu[]>((next, menu) => (has(next, menu.type) ? next : [...next, menu]), [...list])

export const hideTypes =
  (...types: string[]): InsertionStrategy =>
  list =>
    list.map(menu => (types.includes(menu.type) ? { ...menu, hidden: true } : menu))

export const removeTypes =
  (...types: string[]): InsertionStrategy =>
  list =>
    list.filter(menu => !types.includes(menu.type))

/** The first menus that are not hidden stay on the bar, the rest goes into the sheet. */
export function limitVisible(list: readonly ToolbarMenu[], limit: number): ToolbarMenu[] {
  let shown = 0
  // The counter moves only for menus that are not yet hidden: with limit 2, a (b) c d becomes a
  // (b) c (d).
  return list.map(menu => ({ ...menu, hidden: menu.hidden || ++shown > limit }))
}

/** Lets each provider, in the order of registration, change the list by its strategy. */
export class DynamicMenuManager<Context> {
  /**
   * A Map keeps the first position of a name, so registering it again replaces the provider
   * without moving it.
   */
  private readonly menuProviders = new Map<string, MenuProvider<Context>>()
  private readonly insertionStrategies = new Map<string, InsertionStrategy>()
  private visibilityLimit = 5

  registerProvider(name: string, provider: MenuProvider<Context>) {
    this.menuProviders.set(name, provider)
    return this
  }

  registerStrategy(name: string, strategy: InsertionStrategy) {
    this.insertionStrategies.set(name, strategy)
    return this
  }

  setVisibilityLimit(limit: number) {
    this.visibilityLimit = limit
    return this
  }

  async processDynamicMenus(list: readonly ToolbarMenu[], context: Context): Promise<ToolbarMenu[]> {
    let next = [...list]
    for (const [name, provider] of this.menuProviders) {
      if (!(await provider.shouldApply(context))) continue
      const menus = [(await provider.getMenus(context)) ?? []].flat()
      // Without a strategy of the same name the list stays as it was and the offered menus are
      // dropped.
      next = this.insertionStrategies.get(name)?.(next, menus) ?? next
    }
    return this.applyVisibilityRules(next)
  }

  applyVisibilityRules(list: readonly ToolbarMenu[]): ToolbarMenu[] {
    return limitVisible(list, this.visibilityLimit)
  }
}
