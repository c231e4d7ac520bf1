/** Documents drawn on a canvas, for the real engine to read. */
import type { Page } from '@playwright/test'

type Text = [text: string, left: number, top: number, size?: number]

interface Drawing {
  width: number
  height: number
  /** Of the texts that name none. */
  size: number
  texts: Text[]
}

export const PAYMENT_SCREEN: Drawing = {
  width: 750,
  height: 1300,
  size: 28,
  texts: [
    ['账单详情', 310, 60, 34],
    ['-1288.50', 250, 260, 64],
    ['当前状态', 40, 460],
    ['支付成功', 210, 460],
    ['支付时间', 40, 530],
    ['2024年3月5日 12:30:45', 210, 530],
    ['商品', 40, 600],
    ['办公用品采购', 210, 600],
    ['商户全称', 40, 670],
    ['杭州青禾文具有限公司', 210, 670],
    ['支付方式', 40, 740],
    ['招商银行储蓄卡(1234)', 210, 740],
    ['交易单号', 40, 810],
    ['4200002156202403051234567890', 210, 810],
  ],
}

export const INVOICE: Drawing = {
  width: 1600,
  height: 1000,
  size: 22,
  texts: [
    ['电子发票（普通发票）', 560, 60, 44],
    ['发票号码：24332000000123456789', 1160, 70],
    ['开票日期：2024年03月05日', 1160, 120],
    ['名称：杭州青禾贸易有限公司', 90, 240],
    ['名称：上海远帆科技有限公司', 850, 240],
    ['统一社会信用代码/纳税人识别号：91330106MA2H3K5L7X', 90, 310],
    ['统一社会信用代码/纳税人识别号：91310115MA1K4C8N2Y', 850, 310],
    ['项目名称', 120, 400],
    ['规格型号', 400, 400],
    ['单位', 600, 400],
    ['数量', 760, 400],
    ['单价', 920, 400],
    ['金额', 1080, 400],
    ['税率/征收率', 1220, 400],
    ['税额', 1460, 400],
    ['*信息技术服务*软件维护', 60, 450],
    ['项', 610, 450],
    ['2', 780, 450],
    ['5000.00', 900, 450],
    ['10000.00', 1060, 450],
    ['6%', 1260, 450],
    ['600.00', 1440, 450],
    ['合计', 140, 660],
    ['¥10000.00', 1050, 660],
    ['¥600.00', 1430, 660],
    ['价税合计（大写）', 100, 730],
    ['壹万零陆佰圆整', 440, 730],
    ['（小写）¥10600.00', 1100, 730],
    ['备注', 60, 820],
    ['开票人：王晓明', 120, 930],
  ],
}

/** Its rows stand so close that a slope of 4° puts each amount beside the next label. */
export const RECEIPT: Drawing = {
  width: 800,
  height: 900,
  size: 32,
  texts: [
    ['巷口面馆', 320, 50, 44],
    ['2025-07-12 12:08', 60, 130],
    ['品名', 60, 210],
    ['金额', 676, 210],
    ['牛肉面', 60, 260],
    ['112.00', 642, 260],
    ['卤蛋', 60, 310],
    ['52.00', 660, 310],
    ['合计', 60, 410],
    ['164.00', 642, 410],
    ['实付', 60, 460],
    ['150.00', 642, 460],
    ['支付方式', 60, 510],
    ['微信支付', 612, 510],
    ['多谢光顾，欢迎下次光临', 220, 620],
  ],
}

export const ID_CARD: Drawing = {
  width: 1000,
  height: 630,
  size: 34,
  texts: [
    ['姓名', 60, 82, 26],
    ['李小禾', 170, 76],
    ['性别', 60, 162, 26],
    ['女', 170, 156],
    ['民族', 290, 162, 26],
    ['汉', 390, 156],
    ['出生', 60, 242, 26],
    ['1990年3月7日', 170, 236],
    ['住址', 60, 322, 26],
    ['湖南省长沙市岳麓区青禾', 170, 316],
    ['路18号2栋301室', 170, 370],
    ['公民身份号码', 60, 526, 26],
    ['430104199003071240', 320, 518, 42],
  ],
}

export interface Picture {
  name: string
  mimeType: string
  buffer: Buffer
}

/** `degrees` turns the page clockwise in its photo. */
export async function draw(page: Page, drawing: Drawing, scale = 1, degrees = 0): Promise<Picture> {
  const address = await page.evaluate(
    ({ width, height, size, texts, zoom, angle }) => {
      const [along, across] = [Math.abs(Math.cos(angle)), Math.abs(Math.sin(angle))]
      const canvas = document.createElement('canvas')
      canvas.width = zoom * (width * along + height * across)
      canvas.height = zoom * (width * across + height * along)
      const context = canvas.getContext('2d')
      if (!context) throw new Error('No canvas')
      context.fillStyle = 'white'
      context.fillRect(0, 0, canvas.width, canvas.height)
      context.translate(canvas.width / 2, canvas.height / 2)
      context.rotate(angle)
      context.scale(zoom, zoom)
      context.translate(-width / 2, -height / 2)
      context.fillStyle = '#222'
      context.textBaseline = 'top'
      for (const [text, left, top, ownSize = size] of texts) {
        context.font = `${ownSize}px "Noto Sans CJK SC", sans-serif`
        context.fillText(text, left, top)
      }
      return canvas.toDataURL('image/png')
    },
    { ...drawing, zoom: scale, angle: (degrees * Math.PI) / 180 },
  )
  return { name: 'photo.png', mimeType: 'image/png', buffer: Buffer.from(address.replace(/^.*,/, ''), 'base64') }
}
