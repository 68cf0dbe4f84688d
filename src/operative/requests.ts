import { backendBase } from '../runtime/base.ts';
import { apiData, type ApiOptions } from '../runtime/request.ts';
import { once } from '../ui/unanswered.ts';
import type { HseTestResult, OperativeProfile, SafetyIncidentReport } from './records.ts';

const post = (path: string, body: object, through?: ApiOptions['through']) =>
  apiData(path, { method: 'POST', body, through, succeedsBy: 'no denial' });

export const sendProfile = (profile: OperativeProfile) => post('/api/user/save', profile);
export const sendSafetyReport = (report: SafetyIncidentReport) => post('/api/safety/report', report, once());
export const sendTestResult = (result: HseTestResult) =>
  post(`${backendBase()}/hse-tests`, result, once({ about: result.operative_name, key: result.operative_name }));
