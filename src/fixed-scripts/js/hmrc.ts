/*
 * Hands submits of the receipt form to previewReceipts, and does nothing on a page without that
 * form.
 */
import { previewReceipts } from '../../operative/record-pages/receipts.ts';
import { whenSubmitted } from '../../ui/submit.ts';

const form = document.querySelector<HTMLFormElement>('#receiptForm');
if (form) whenSubmitted(form, previewReceipts);
