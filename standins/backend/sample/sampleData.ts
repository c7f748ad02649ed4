/** Creates all data that the backend has when it starts. */
import { type BackendData, getAccountByEmail } from '../data/backendData';
import type { Account } from '../data/people';
import { FIRST_PLATFORM_POLICY } from '../data/policies';
import { assignToProcess } from '../executions/creation/assignToProcess';
import { addExecutions } from './executions/executions';
import { addReviewReasons } from './executions/reviews';
import { addTodaysExecutions } from './executions/todaysExecutions';
import { createSampleFiles } from './files';
import { BUILDING_FORMS } from './forms/buildingForms';
import { addForms } from './forms/forms';
import { addMaintenanceProcess } from './forms/maintenance';
import { automatePriceSurveys } from './forms/priceSurveys';
import { createQuestionTypes } from './forms/questionTypes';
import { addRenovationProcess } from './forms/renovationProcess';
import { SHOP_FORMS } from './forms/shopForms';
import { addUsers } from './people/people';
import { addSessions } from './people/sessions';
import { getSamplePictures } from './pictures';
import { createSamplePortals } from './portals';
import { addTargetHistory } from './targets/history';
import { addTargets, BUILDINGS, SHOPS } from './targets/targets';
import { SampleTime, toIsoTime } from './time';

/**
 * `targets` and `executions` are totals for both Portals, divided by `share`: of 400 targets, 320
 * go to the supermarkets and 80 to the buildings. `openWork` is meant for the busiest worker of
 * each Portal, `colleaguesWork` for each member of that worker's crew.
 */
const AMOUNTS = {
  normal: { moreWorkers: 0, targets: 400, executions: 450, openWork: 0, colleaguesWork: 0 },
  large: { moreWorkers: 1970, targets: 3800, executions: 2740, openWork: 1000, colleaguesWork: 35 },
};

/** Data and ids are the same at every start; only dates depend on `now`. */
export async function createSampleData(size: keyof typeof AMOUNTS, now: number): Promise<BackendData> {
  const amounts = AMOUNTS[size];
  const time = new SampleTime(now);
  // Needed first, as both the files and the Portals contain pictures.
  const pictures = await getSamplePictures();
  // The same day and hour that addUsers takes for the accounts, so Portals' pictures and accounts
  // have the same age.
  const longAgo = toIsoTime(time.at(-400, 9));
  const files = createSampleFiles(pictures, longAgo);
  const portals = createSamplePortals(pictures, longAgo);
  // The map holds the same Portal objects as `portals`, so whatever later steps add to a Portal is
  // part of `data` at once.
  const data: BackendData = {
    accounts: new Map(),
    portals: new Map(Object.values(portals).map((portal) => [portal.id, portal])),
    sessions: new Map(),
    oneTimeTokens: new Map(),
    signInFailures: new Map(),
    devices: new Map(),
    installations: new Map(),
    pushMessages: [],
    questionTypes: createQuestionTypes(),
    platformPolicy: { ...FIRST_PLATFORM_POLICY },
  };
  // Comes before all work, since the steps below look up accounts by email and need the crews and
  // the planner.
  const staff = addUsers(data, portals, amounts.moreWorkers, time);
  // The addresses must exist in the roster. The shares add up to 1, so the totals in AMOUNTS are
  // fully used.
  const work = [
    {
      people: staff.supermarkets,
      busiest: 'joao@sabia.example',
      atDesk: 'thiago@sabia.example',
      targets: SHOPS,
      drafts: SHOP_FORMS,
      share: 0.8,
    },
    {
      people: staff.buildings,
      busiest: 'priscila@ipe.example',
      atDesk: 'fernanda@sabia.example',
      targets: BUILDINGS,
      drafts: BUILDING_FORMS,
      share: 0.2,
    },
  ];
  // Goes through the Portals one after the other. Within a Portal, the forms have to exist before
  // the executions, which receive them as an argument.
  for (const { people, busiest, atDesk, targets, drafts, share } of work) {
    addTargets(people, targets, files, amounts.targets * share, time);
    addReviewReasons(people.portal);
    const forms = addForms(people.portal, drafts, data.questionTypes, files.illustration);
    addExecutions(data, people, forms, files, amounts.executions * share, time);
    const worker = getAccountByEmail(data, busiest);
    const addWork = (person: Account, openWork: number) =>
      addTodaysExecutions(data, people, person, forms, files, openWork, time);
    addWork(worker, amounts.openWork);
    // The person at the desk is treated like the worker, but without additional open work in
    // either size.
    addWork(getAccountByEmail(data, atDesk), 0);
    // `includes` compares objects by identity, not by id, so the crews must hold the very account
    // that the lookup returns. If no crew matches, the list is empty.
    const crew = people.crews.find(({ workers }) => workers.includes(worker))?.workers ?? [];
    // In the normal size `colleaguesWork` is 0, and the whole crew is skipped.
    for (const colleague of amounts.colleaguesWork > 0 ? crew : [])
      addWork(colleague, amounts.colleaguesWork);
    addTargetHistory(people, time);
  }
  addMaintenanceProcess(portals.supermarkets);
  automatePriceSurveys(portals.supermarkets);
  addRenovationProcess(portals.buildings, data.questionTypes, files.illustration);
  // Comes after the loop, whose calls create the executions, and after the process was added to
  // this Portal.
  for (const { record } of portals.supermarkets.execucoes.values())
    assignToProcess(portals.supermarkets, record);
  // Takes `now` itself instead of `time`, as sessions store their times as numbers. Runs after
  // addUsers, whose accounts it looks up and whose last sign-in it overwrites.
  addSessions(data, now);
  return data;
}
