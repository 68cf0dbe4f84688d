import { backendBase } from '../runtime/base.ts';
import { apiData } from '../runtime/request.ts';
import type { HseTestResult, OperativeProfile, SafetyIncidentReport } from './records.ts';

const post = (path: string, body: object) => apiData(path, { method: 'POST', body, succeedsBy: 'no denial' });

export const sendProfile = (profile: OperativeProfile) => post('/api/user/save', profile);
export const sendSafetyReport = (report: SafetyIncidentReport) => post('/api/safety/report', report);
export const sendTestResult = (result: HseTestResult) => post(`${backendBase()}/hse-tests`, result);
