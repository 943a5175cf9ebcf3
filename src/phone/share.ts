export const onShareApp = async (_title: string, _path: string, _imageUrl: string) => undefined
export const openEnterpriseWechatCustomer = (_id: string, _url: string) => undefined
