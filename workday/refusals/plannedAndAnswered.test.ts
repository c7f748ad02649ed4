/*
 * Registers the refusal tests of `planned` and `answered`, both with default switches.
 */
import { playRefusals } from './playRefusals';

await playRefusals('planned', 'answered');
