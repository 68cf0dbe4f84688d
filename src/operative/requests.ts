import { backendBase } from '../runtime/base.ts';
import { apiData, type ApiOptions } from '../runtime/request.ts';
import { once } from '../ui/unanswered.ts';
import type { HseTestResult, OperativeProfile, SafetyIncidentReport } from './records.ts';

const post = (path: string, body: object, options: ApiOptions) =>
  apiData(path, { method: 'POST', body, ...options, succeedsBy: 'no denial' });

export const sendProfile = (profile: OperativeProfile) => post('/api/user/save', profile, { isDecision: true });
export const sendSafetyReport = (report: SafetyIncidentReport) =>
  post('/api/safety/report', report, {
    through: once({ key: [report.type, report.location, report.description] }),
  });
export const sendTestResult = (result: HseTestResult) =>
  post(`${backendBase()}/hse-tests`, result, {
    through: once({ about: result.operative_name, key: result.operative_name }),
  });
