/** What the forms of goods and of services share: one draft, its pictures, and its loading and saving. */
import { reactive, shallowRef } from 'vue'
import { postHttp } from '@/app/core/http'
import { usePage } from '@/app/platform/page'
import { storedEntry } from '@/app/ui/attachments/attachment-entries'
import { useAttachments } from '@/app/ui/attachments/use-attachments'
import { useForm } from '@/app/ui/form/use-form'
import { firstProblem, type Check } from '@/app/ui/operation/checks'
import { M_PRODUCT_TYPE } from '@/domain/codes'
import { catalogueOf, type ProductType } from '@/domain/goods'
import { StockServiceUrl } from '@/domain/services'
import { isPositive } from '@/domain/values'
import { newDraft, type Draft } from './draft'
import { draftOf, goodsFields, serviceFields } from './record'

type SharedTab = 'base' | 'pictures'

/** `type` is that of a new product; a loaded one brings its own. */
export function useProductForm<OwnTab extends string = never>(
  type: ProductType,
  checksByTab: (draft: Draft) => [SharedTab | NoInfer<OwnTab>, Check[]][],
) {
  const { goods_id = '' } = usePage<'addGoods' | 'addServiceGoods'>().query
  const editing = isPositive(goods_id)
  const isService = type === M_PRODUCT_TYPE.Service
  const { noun } = catalogueOf(type)
  const draft = reactive(newDraft(type))
  const mainPicture = useAttachments({ limit: 1 })
  const attachments = useAttachments()
  const tab = shallowRef<SharedTab | OwnTab>()

  function onTab(name: SharedTab | OwnTab, ...checks: Check[]): Check {
    return () => {
      const problem = firstProblem(checks)
      if (problem) tab.value = name
      return problem
    }
  }

  const main = () => mainPicture.pictures.value[0]
  const form = useForm({
    load: {
      when: editing,
      request: () => postHttp(StockServiceUrl, { action: 'GetProductInfo', productId: goods_id }),
      fill({ ProductInfo }) {
        const { main_img: file_path, attach_list } = ProductInfo
        Object.assign(draft, draftOf(ProductInfo))
        attachments.fill(attach_list)
        if (file_path)
          mainPicture.pictures.value = [storedEntry({ attach_id: 0, file_name: '主图', file_size: 0, file_path })]
      },
    },
    checks: [
      onTab(
        'base',
        [() => draft.product_name === '', `请填写${noun}名称`],
        [() => !draft.goodsClass, `请选择${noun}分类`],
        [() => !isService && !draft.unit, '请选择产品单位'],
        [() => main()?.status === 'sending', '主图正在上传中，请稍候'],
        [() => main()?.status === 'failed', '主图上传失败，请重新上传'],
      ),
      ...checksByTab(draft).map(([name, checks]) => onTab(name, ...checks)),
      onTab('pictures', attachments.check),
    ],
    save: () =>
      postHttp(StockServiceUrl, {
        action: 'SaveProduct',
        productId: editing ? goods_id : '0',
        ...(isService ? serviceFields(draft) : goodsFields(draft)),
        main_img: main()?.path ?? '',
        ...attachments.fields(),
      }),
    mask: '保存中...',
    success: '保存成功',
    failure: '保存失败',
    show: { check: 'toast', refusal: 'toast' },
    changes: ['goods', 'stock'],
    leave: { after: 1500 },
  })

  return { draft, mainPicture, attachments, tab, form, editing }
}
