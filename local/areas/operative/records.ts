import type { HseTestResult, OperativeProfile, SafetyIncidentReport } from '../../../src/operative/records.ts';
import { kind } from '../../store.ts';

type OfUser<T> = T & { user_id: number };

export const operativeProfiles = kind<OfUser<OperativeProfile>>('operative_profiles');
export const safetyReports = kind<OfUser<SafetyIncidentReport>>('operative_safety_reports');
export const testResults = kind<OfUser<HseTestResult>>('safety_test_results');
