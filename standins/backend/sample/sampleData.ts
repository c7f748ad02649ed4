/** Everything that the backend knows at its start. */
import { accountOf, type BackendData } from '../data/backendData';
import { FIRST_PLATFORM_POLICY } from '../data/policies';
import { addExecutions } from './executions/executions';
import { addReviewReasons } from './executions/reviews';
import { addWorkday, joinProcesses } from './executions/workday';
import { sampleFiles } from './files';
import { BUILDING_FORMS, SHOP_FORMS } from './forms/formDrafts';
import { addForms } from './forms/forms';
import { connectMaintenance } from './forms/maintenance';
import { questionTypes } from './forms/questionTypes';
import { addPeople } from './people/people';
import { addSessions } from './people/sessions';
import { samplePictures } from './pictures';
import { samplePortals } from './portals';
import { addTargetHistory } from './targets/history';
import { addTargets, BUILDINGS, SHOPS } from './targets/targets';
import { instant, SampleTime } from './time';

const AMOUNTS = {
  normal: { moreWorkers: 0, targets: 400, executions: 450, openWork: 0 },
  large: { moreWorkers: 1970, targets: 3800, executions: 5000, openWork: 1000 },
};

/** The same data and ids at every start; only the dates follow the present. */
export async function createSampleData(size: keyof typeof AMOUNTS, now: number): Promise<BackendData> {
  const amounts = AMOUNTS[size];
  const time = new SampleTime(now);
  const pictures = await samplePictures();
  const longAgo = instant(time.at(-400, 9));
  const files = sampleFiles(pictures, longAgo);
  const portals = samplePortals(pictures, longAgo);
  const data: BackendData = {
    accounts: new Map(),
    portals: new Map(Object.values(portals).map((portal) => [portal.id, portal])),
    sessions: new Map(),
    oneTimeTokens: new Map(),
    signInFailures: new Map(),
    devices: new Map(),
    installations: new Map(),
    questionTypes: questionTypes(),
    platformPolicy: { ...FIRST_PLATFORM_POLICY },
  };
  const staff = addPeople(data, portals, amounts.moreWorkers, time);
  const work = [
    {
      people: staff.supermarkets,
      busiest: 'joao@sabia.example',
      targets: SHOPS,
      drafts: SHOP_FORMS,
      share: 0.8,
    },
    {
      people: staff.buildings,
      busiest: 'priscila@ipe.example',
      targets: BUILDINGS,
      drafts: BUILDING_FORMS,
      share: 0.2,
    },
  ];
  for (const { people, busiest, targets, drafts, share } of work) {
    addTargets(people, targets, files, amounts.targets * share, time);
    addReviewReasons(people.portal);
    const forms = addForms(people.portal, drafts, data.questionTypes, files.illustration);
    addExecutions(data, people, forms, files, amounts.executions * share, time);
    addWorkday(data, people, accountOf(data, busiest), forms, files, amounts.openWork, time);
    addTargetHistory(people, time);
  }
  connectMaintenance(portals.supermarkets);
  joinProcesses(portals.supermarkets);
  addSessions(data, now);
  return data;
}
