/** A file that goes with a request to the firm, as the attachments page hands it over. */
export interface Attachment {
  file_id: number
  /** The id of the request's own record of the file, once the request is saved. */
  id?: number
  is_record?: boolean | 0 | 1
  file_name: string
  ext: string
  file_path: string
  /** 1 contract, 2 letter of the firm, 0 other. */
  type: number
  /** 1 signed electronically, 2 on paper, 3 not at all. */
  qy_type: number
  sig_ids: string
}

/** The attachments as a request sends them. */
export const fileDatas = (files: Attachment[]) =>
  JSON.stringify(files.map(({ type, file_id, sig_ids, qy_type }) => ({ type, file_id, sig_ids, qy_type })))

/** A file of a form that is no request to the firm. */
export interface FormFile {
  id: number
  file_name: string
  ext: string
  /** To be joined to `oss_url`. */
  save_path: string
  /** 1: uploaded on this visit, the record does not hold it yet. */
  is_tem_file: 0 | 1
}

/** The ids of files uploaded on this visit, as a save sends them. */
export const newFileIds = (files: FormFile[]) =>
  files
    .filter(({ is_tem_file }) => is_tem_file)
    .map(({ id }) => id)
    .join()
