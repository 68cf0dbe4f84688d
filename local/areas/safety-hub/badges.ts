import { type StatusBadge, statusLabels } from '../../../src/safety-hub/hazards/records.ts';
import { oneDay } from '../../days.ts';
import { isOpen, type Tracked } from './records.ts';

const ratingTones: Record<string, string> = { High: 'bad', Medium: 'warn', Low: 'good' };
const statusTones = { open: 'warn', in_progress: 'blue', closed: 'good' };

export const ratingBadge = (rating: string): StatusBadge => ({ label: rating || 'Unrated', tone: ratingTones[rating] });

export const statusBadge = ({ status }: Tracked): StatusBadge => ({
  label: statusLabels[status],
  tone: statusTones[status],
});

export const isOverdue = (record: Tracked, day: string) => isOpen(record) && (record.due_date ?? day) < day;

export function dueBadge(record: Tracked, day: string): StatusBadge {
  if (!record.due_date) return { label: '' };
  const days = (Date.parse(record.due_date) - Date.parse(day)) / oneDay;
  const inWords = `${Math.abs(days)} ${Math.abs(days) === 1 ? 'day' : 'days'}`;
  if (!isOpen(record) || days > 7) return { label: record.due_date };
  if (days < 0) return { label: `Overdue ${inWords}`, tone: 'bad' };
  return { label: days === 0 ? 'Due today' : `Due in ${inWords}`, tone: days <= 2 ? 'warn' : 'blue' };
}
