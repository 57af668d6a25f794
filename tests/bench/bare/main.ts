/** The yardstick: the same framework and kit with nothing of the app around them. */
import { Button, Cell, Field } from 'vant'
import 'vant/lib/index.css'
import { createApp, defineComponent, h, ref } from 'vue'

/**
 * The refs are made once in the setup; the returned function draws again whenever one of them
 * changes, as with each typed character.
 */
const Login = defineComponent(() => {
  const [phone, code] = [ref(''), ref('')]
  return () => [
    h(Field, {
      modelValue: phone.value,
      'onUpdate:modelValue': text => (phone.value = text),
      placeholder: '请输入手机号',
    }),
    h(Field, {
      modelValue: code.value,
      'onUpdate:modelValue': text => (code.value = text),
      placeholder: '请输入验证码',
    }),
    h(Button, { type: 'primary', block: true }, () => '登录'),
  ]
})

const Rows = defineComponent(
  () => () => Array.from({ length: 40 }, (_, row) => h(Cell, { title: `第 ${row + 1} 行`, isLink: true })),
)

/**
 * The number of open pages. Raising it from 0 to 1 lays one page of 40 cells over the login form,
 * which stays mounted beneath; lowering it removes the page opened last, because the keys count up
 * from 0.
 */
const pages = ref(0)
Object.assign(window, {
  bare: {
    open: () => void pages.value++,
    close: () => void pages.value--,
  },
})

createApp(() => [
  h(Login),
  ...Array.from({ length: pages.value }, (_, key) =>
    h('div', { key, style: 'position: fixed; inset: 0; overflow: auto; background: #fff' }, h(Rows)),
  ),
]).mount('#app')
