import { byId } from '../../ui/by-id.ts';
import { tell } from '../../ui/dialogs.ts';
import { whenSubmitted } from '../../ui/submit.ts';
import { previewReceipts } from './receipts.ts';

whenSubmitted(byId('receiptForm'), () => {
  previewReceipts();
  void tell('Receipts uploaded successfully!\nThis is a demonstration: they are shown here, but not sent or kept.');
});

whenSubmitted(byId('hmrcForm'), () => {
  byId<HTMLFormElement>('hmrcForm').reset();
  void tell('Linking an HMRC account is not available yet. Nothing was sent or kept.');
});
