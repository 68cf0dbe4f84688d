import { toast, type ToastOptions } from '../ui/toast.ts';

let removeLast = () => {};

/** The drive's one message: a newer one takes its place, so "Uploading..." never stands beside its outcome. */
export function say(text: string, tone?: ToastOptions['tone']) {
  removeLast();
  removeLast = toast({ title: text, tone, ms: 4500 });
}
