/** Option trees for the filter bar. A cell takes `[response.data]` as its `data`. */
import type { HttpAnswer } from '@/qv-base/http/http'
import { listOf } from '@/qv-base/http/dataOf'
import { vrzRequest, vrzServicePrefixes } from '@/vorenza/qv-base/http/request'
import type { ChooserTree } from '../components/conditions/types'
import type { TreeNode } from './api/records'

const { basic, vazavivCrm } = vrzServicePrefixes
const app = `${vazavivCrm}/crm/customer-center/app`

/** A server's tree without null entries. */
export const treeNodes = (nodes: readonly (TreeNode | null)[] | null | undefined): TreeNode[] =>
  listOf(nodes).map(node => (node.children ? { ...node, children: treeNodes(node.children) } : node))

/** Resolves on failure too, with an empty tree. A bare list of groups is wrapped. */
async function fetchTree(url: string, method = 'GET', params = {}): Promise<HttpAnswer<ChooserTree>> {
  const response = await vrzRequest<ChooserTree | TreeNode[] | null>(url, method, params, false)
  const { data } = response
  const tree = Array.isArray(data) ? { list: data } : data
  return { ...response, data: { showGroup: tree?.showGroup ?? true, list: treeNodes(tree?.list) } }
}

export const fetchChannelOptions = () => fetchTree(`${basic}/channel/v1/channelTree`)
export const fetchKnowWayOptions = () => fetchTree(`${basic}/api/know-way/tree-wrapper`)
export const fetchConsultantOptions = () => fetchTree(`${app}/v1/consultant-tree`)

/** Adds to each consultant the number of their customers that match `queryMessage`. */
export const fetchConsultantOptionsV2 = (params: {
  estateId: string
  queryMessage?: object
  type?: number
}) => fetchTree(`${app}/v2/consultant-tree`, 'POST', params)
