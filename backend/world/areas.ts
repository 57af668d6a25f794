/** Provinces, cities and districts of the sample region: enough to choose from at each level. */
const tree: Record<string, Record<string, string>> = {
  浙江省: {
    杭州市: '上城区 拱墅区 西湖区 滨江区 萧山区 余杭区 临平区 钱塘区 富阳区 临安区',
    宁波市: '海曙区 江北区 北仑区 镇海区 鄞州区 奉化区',
    嘉兴市: '南湖区 秀洲区 海宁市 平湖市 桐乡市',
    绍兴市: '越城区 柯桥区 上虞区 诸暨市',
  },
  江苏省: {
    南京市: '玄武区 秦淮区 建邺区 鼓楼区 栖霞区 雨花台区 江宁区',
    苏州市: '姑苏区 虎丘区 吴中区 相城区 吴江区 昆山市',
    无锡市: '梁溪区 锡山区 惠山区 滨湖区 新吴区',
  },
  上海市: { 上海市: '黄浦区 徐汇区 长宁区 静安区 普陀区 虹口区 杨浦区 闵行区 宝山区 浦东新区' },
  安徽省: { 合肥市: '瑶海区 庐阳区 蜀山区 包河区', 芜湖市: '镜湖区 鸠江区 弋江区' },
}

export interface Area {
  id: string
  name: string
  cname: string
  parentId: string
  level: 1 | 2 | 3
}

/**
 * Flattens the tree into one list in which each parent stands before its children. Ids come from
 * positions, so inserting a name in the middle changes the ids of the siblings after it and of
 * everything below them.
 */
function make(): Area[] {
  const areas: Area[] = []
  const add = (parentId: string, level: Area['level'], at: number, name: string) => {
    // Each level adds two digits to the parent's id: 浙江省 is 301, 杭州市 30101 and 上城区 3010101.
    // Provinces start from '3' although their parentId is '1'. Two digits keep the ids of a level
    // equally long for up to 99 siblings.
    const id = (level === 1 ? '3' : parentId) + String(at + 1).padStart(2, '0')
    areas.push({ id, name, cname: name, parentId, level })
    // Returned so that the next level can use it as its parentId.
    return id
  }
  Object.entries(tree).forEach(([province, cities], at) => {
    const provinceId = add('1', 1, at, province)
    Object.entries(cities).forEach(([city, districts], place) => {
      const cityId = add(provinceId, 2, place, city)
      // Districts are separated by single spaces; a double space would create an area with an
      // empty name.
      districts.split(' ').forEach((district, position) => add(cityId, 3, position, district))
    })
  })
  return areas
}

/**
 * Built once on load, so importers share the same array.
 */
export const areas = make()
