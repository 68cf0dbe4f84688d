/** Where this copy of the system runs and writes. Copies side by side need ports and folders of their own. */
export const port = Number(process.env.PORT ?? 5000);
export const workFolder = process.env.WORK_FOLDER ?? '.work';
export const storeFile = `${workFolder}/data/backend.sqlite`;
