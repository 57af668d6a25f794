/** Buildings and houses: the grid, its filters, the searches and pushing. */
import {
  houseCell,
  houseRecord,
  isListed,
  requireHouse,
  requireSalesManager,
  statusCountsOf,
} from '#backend/records/sales/houses'
import { statEstateId } from '#backend/records/sales/statistics/figures'
import { type Call, defineService, modulePaged, paged } from '#backend/server/service'
import { deals } from '#backend/world/sales/deals'
import { type Building, type House, houses } from '#backend/world/sales/houses'
import { houseKindNames } from '@/qvapp-vrz/houses/houseStatus'

/**
 * Serves the house grid and everything that narrows it down: stages, partitions, buildings, units,
 * status counts and name searches. Most grid endpoints run through `buildingsOf`, which applies
 * kind, listing, stage and partition, and many go on to `housesOf` for the filters on single
 * houses. Since they share these steps, the counts and the pages agree for the same request. Only
 * the push endpoint changes anything.
 */
const distinct = (values: string[]) => [...new Set(values)]
/**
 * An absent or empty choice means no restriction rather than no match.
 */
const allows = <T>(chosen: T[] | undefined, value: T) => !chosen?.length || chosen.includes(value)

/**
 * The estate comes from the session, not from the path; only the kind is read from the path.
 */
const buildingsOf = (call: Call) =>
  houses
    .buildings(call.session.estateId)
    .filter(
      one =>
        one.kind === call.params.code &&
        isListed(call, one) &&
        allows(call.body?.estateStage, one.stage) &&
        allows(call.body?.buildPartition, one.partition),
    )

/**
 * Applies all filters of the grid; a house must pass every one. The GET endpoints may have no
 * body, in which case only the building rules count.
 */
function housesOf(call: Call): House[] {
  const body = call.body ?? {}
  const buildings = buildingsOf(call)
  // Accepts a list of buildings or a single one. The list wins if its first entry has an id, then
  // the single building, and otherwise nothing is chosen.
  const chosen: { buildId: string; unitOrShowFloor?: string[] }[] =
    [body.buildDtoList, [body.buildDto]].find(list => list?.[0]?.buildId) ?? []
  // Both ends are inclusive, and a blank or 0 maximum means no upper limit. With a minimum unit
  // price of 20,000 and no maximum, a house of 3,000,000 and 100 in area has 30,000 and passes.
  const isWithin = (name: string, value: number) =>
    value >= Number(body[`min${name}`] || 0) && value <= Number(body[`max${name}`] || Infinity)
  // A chosen building without units admits all its houses; with units, only the houses in them.
  const isChosen = ({ building, unit }: House) =>
    !chosen.length || chosen.some(one => one.buildId === building.id && allows(one.unitOrShowFloor, unit))
  return houses
    .ofEstate(call.session.estateId)
    .filter(
      house =>
        buildings.includes(house.building) &&
        isChosen(house) &&
        (!body.unitName || house.unit === body.unitName) &&
        isWithin('StadTotalPrice', house.totalPrice) &&
        isWithin('BuildUnitPrice', house.totalPrice / house.buildArea) &&
        isWithin('RealUseArea', house.useArea) &&
        (!body.saleStatus?.length || body.saleStatus.includes(deals.saleStatusOf(house))),
    )
}

/**
 * Spans all kinds of houses, but only in buildings listed for the caller. An empty keyword finds
 * them all.
 */
const search = (call: Call, keyword: unknown) =>
  houses
    .ofEstate(call.session.estateId)
    .filter(house => isListed(call, house.building) && house.fullName.includes(String(keyword ?? '')))

const foundRow = (house: House) => ({
  houseId: house.id,
  houseName: house.fullName,
  saleStatus: deals.saleStatusOf(house),
})

/**
 * Stages keep the order in which they first appear, and so do the buildings within each: stages A,
 * B, A give A with two members, then B with one.
 */
const byStage = (buildings: Building[]) =>
  distinct(buildings.map(one => one.stage)).map(stage => ({
    stage,
    members: buildings.filter(one => one.stage === stage),
  }))

export default defineService({
  'GET /vazaviv-basic-platform/api/v2/estate-project/:estateId/kind/:code/estate-stage': call =>
    distinct(buildingsOf(call).map(one => one.stage)),
  'POST /vazaviv-basic-platform/api/v2/estate-project/:estateId/kind/:code/estate-partition': call =>
    distinct(buildingsOf(call).map(one => one.partition)),
  'POST /vazaviv-basic-platform/api/v2/estate-project/:estateId/kind/:code/estate-build': call =>
    buildingsOf(call).map(({ id, name, units }) => ({
      buildId: id,
      buildName: name,
      buildUnitOrFloor: units,
    })),
  'POST /vazaviv-basic-platform/api/v2/estate-project/:estateId/kind/:code/house-unit': call =>
    distinct(housesOf(call).map(house => house.unit)),
  'POST /vazaviv-basic-platform/api/v2/estate-project/:estateId/kind/:code/house-page': call => {
    // `housesOf` returns a fresh array, so sorting in place leaves the stored order alone. Within
    // a building the top floor comes first, as on a facade.
    const sorted = housesOf(call).sort(
      (one, other) => one.building.id.localeCompare(other.building.id) || other.floor - one.floor,
    )
    const { content, total } = paged(sorted, { page: call.body.current, size: call.body.size })
    return { total, records: content.map(houseCell) }
  },
  'POST /vazaviv-basic-platform/api/v2/estate-project/:estateId/kind/:code/house-status-list': call =>
    statusCountsOf(housesOf(call)),
  'GET /vazaviv-basic-platform/api/v2/estate-project/:estateId/kind/:code/house-status-statistics': call =>
    statusCountsOf(housesOf(call)),
  'GET /vazaviv-basic-platform/api/v2/estate-project/:estateId/kind/:code/builds': call =>
    byStage(buildingsOf(call)).map(({ stage, members }) => ({
      name: stage,
      builds: members.map(one => ({
        buildId: one.id,
        buildName: one.name,
        pushed: Number(one.pushed),
        estateStage: one.stage,
        buildPartition: one.partition,
      })),
    })),
  'POST /vazaviv-basic-platform/api/v2/estate-project/:estateId/kind/:code/build/push': call => {
    requireSalesManager(call)
    // `buildIds` is the complete selection, not an addition: a building of this kind that passes
    // the filters but isn't named loses its pushed flag.
    for (const building of buildingsOf(call)) building.pushed = call.body.buildIds.includes(building.id)
  },
  'GET /vazaviv-basic-platform/api/v2/estate-project/:estateId/house-info/:houseId': call =>
    houseRecord(call, requireHouse(call, call.params.houseId)),
  'GET /vazaviv-basic-platform/api/v2/estate-project/house-search-all': call => {
    const { data, totalRecords } = modulePaged(search(call, call.query.houseName), call.query)
    const records = data.map(house => ({
      ...foundRow(house),
      kind: house.building.kind,
      preBuildArea: house.buildArea,
    }))
    return { records, total: totalRecords }
  },
  'POST /vazaviv-basic-platform/estate-house/house-name-page-search': call => {
    // The pledge form asks: only houses for sale, pledged or not, can take a pledge.
    const free = search(call, call.body.keyword).filter(one => [2, 10].includes(deals.saleStatusOf(one)))
    // Paged after the status filter, so the totals count only houses that can be pledged.
    const page = modulePaged(free, call.body)
    return { ...page, data: page.data.map(foundRow) }
  },
  'GET /vazaviv-basic-platform/project/v4/:estateId/build-tree-all-kinds': call =>
    Object.entries(houseKindNames).flatMap(([code, showName]) => {
      // Reads the buildings directly, without the listing check of `buildingsOf`, and for the
      // estate that `statEstateId` settles on.
      const children = byStage(
        houses.buildings(statEstateId(call, call.params.estateId)).filter(one => one.kind === code),
      ).map(({ stage, members }) => ({
        kind: code,
        estateStage: stage,
        showName: stage,
        children: members.map(one => ({
          kind: code,
          estateStage: stage,
          buildId: one.id,
          showName: one.name,
        })),
      }))
      // An empty array makes `flatMap` drop a kind that has no buildings.
      return children.length ? [{ kind: code, showName, children }] : []
    }),
})
