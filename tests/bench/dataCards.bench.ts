/** The organisation picker of the data cards with a tree of 1,000 projects. */
import { accounts } from '../../backend/tour'
import type { OrgNode } from '../../src/api/vureDir'
import type { Bench } from './bench'
import { openSignedInPhone } from './session'

/** Ten regions of ten cities of ten projects. */
const treeNode = (id: string, type: number, parentId: string | null): OrgNode => ({
  id,
  parentId,
  type,
  name: `组织${id}`,
  subNodes: type < 3 ? Array.from({ length: 10 }, (_, at) => treeNode(`${id}${at}`, type + 1, id)) : null,
})

const bench: Bench = async tools => {
  const { page, context, visit } = await openSignedInPhone(tools, accounts.manager)
  // The root has type 0 and children are made down to type 3: 1 + 10 + 100 + 1,000 nodes. Each
  // level adds a digit to the id, so `1` has `10` to `19`, and `10` has `100` to `109`.
  await page.route(/estate\/tree\/list/, route =>
    route.fulfill({ json: { code: '0', data: treeNode('1', 0, null) } }),
  )
  await visit('/qvapp-vuredir/index')
  await page.locator('.data-card .card-link').first().waitFor()
  // Cards that are still filling would take time from the frames measured next.
  await page.locator('.data-card .row-placeholders').last().waitFor({ state: 'detached' })

  /** From a tap until the frame after `shown` has appeared. */
  const measure = (tapped: string, shown: string) =>
    page.evaluate(
      async ([tapped, shown]) => {
        // The tap runs its handlers at once, and the loop waits for a frame before it first looks.
        // Even an instant change therefore costs one frame.
        const start = performance.now()
        document.querySelector<HTMLElement>(tapped)!.click()
        do await new Promise(requestAnimationFrame)
        while (!document.querySelector(shown))
        return performance.now() - start
      },
      [tapped, shown],
    )
  // Opens the tree that the next measurement needs, so the two cannot change places.
  const opened = await measure('.date-select .org', '.tree .choice')
  // Taps the first choice, the root, and waits for one that is not ticked. This holds only while
  // every drawn choice is ticked beforehand; otherwise the wait would end after one frame.
  const ticked = await measure('.tree .choice', '.tree .choice[aria-checked=false]')
  await context.close()

  return [
    { what: 'tree of 1,000 projects: open', unit: 'ms', value: opened, most: 100 },
    { what: 'tree of 1,000 projects: tick the root', unit: 'ms', value: ticked, most: 100 },
  ]
}

export default bench
