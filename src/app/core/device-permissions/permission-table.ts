import type { Capability } from '@/app/platform/device/access'

export interface DevicePermission {
  capability: Capability
  /** Why the app wants it. Shown while the system asks the user. */
  explanation?: string
  /** What iOS calls it, where that differs. */
  iosName?: string
}

const CONTACT_SUPPORT = '方便您使用该功能联系客服或者联系员工使用'

export const DEVICE_PERMISSIONS = {
  位置: { capability: 'location', explanation: '在员工打卡功能中获取定位权限，帮助您设置打卡点' },
  通知: { capability: 'notifications' },
  摄像头: {
    capability: 'camera',
    iosName: '相机',
    explanation: '获取该权限能帮助您快速扫码登录电脑版本，能扫描商品二维码，拍照上传账单图片，完善账单等场景',
  },
  相册: {
    capability: 'album',
    explanation:
      '打开相册时需要处理图片的临时存储与缓存，以加快显示、优化体验并兼容低版本系统。便于您使用上传图片功能，用于新增账单等场景中选择图片上传。且用户选择图片后不会滥用该权限访问其他无关文件',
  },
  存储: {
    capability: 'album',
    iosName: '相册',
    explanation:
      '存储权限：用于上传文件时的临时存储与缓存，加快文件读取，优化用户体验。若您在文件选择中使用拍照功能，需要使用相机拍摄照片作为上传文件，届时将向您申请相机权限',
  },
  扫码: {
    capability: 'camera',
    iosName: '相机',
    explanation:
      '申请该权限,用于扫描 PC 端登录二维码或者用于读取您相册中的 PC 端登录二维码图片，实现快速登录。如您不授权该权限，将无法使用扫码登录 PC 版的功能，但不影响 App 其他功能的正常使用',
  },
  麦克风: { capability: 'microphone', explanation: '获取该权限能帮助您更加方便的上传账单' },
  通讯录: { capability: 'contacts', explanation: CONTACT_SUPPORT },
  日历: { capability: 'calendar', explanation: '方便您在获取时间时更加方便' },
  备忘录: { capability: 'reminders' },
  短信: { capability: 'sms', explanation: '方便您快速登录' },
  手机识别码: { capability: 'phoneIdentity', explanation: '优化用户体验' },
  电话: { capability: 'phone', explanation: CONTACT_SUPPORT },
  安装: { capability: 'install', explanation: '方便您在更新app时能快速安装应用' },
  蓝牙: {
    capability: 'bluetooth',
    explanation:
      '在订单详情或者产品详情,需要连接蓝牙打印机进行打印订单或者条码,少量蓝牙打印机需要用到位置信息才能连接成功',
  },
} satisfies Record<string, DevicePermission>

export type DevicePermissionName = keyof typeof DEVICE_PERMISSIONS
