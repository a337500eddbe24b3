import type { Service } from '../service.ts';
import { setUpAccessReview } from './access_review.ts';
import { Challenges } from './confirmation_codes.ts';
import { setUpAccountDeletion } from './deletion.ts';
import { Legal } from './legal.ts';
import { setUpNameAndPhoto } from './name_and_photo.ts';
import { addNotificationRoutes } from './notification_routes.ts';
import { setUpPublicDemo } from './public_demo.ts';
import { PushDevices } from './push_devices.ts';
import { createSampleAccounts } from './sample_accounts.ts';
import { setUpSignIn, simulateFirebase } from './sign_in.ts';
import { setUpSignInOptions } from './sign_in_options.ts';
import { Support } from './support.ts';

/** Sets up accounts, sign-in, notifications and support. */
export function setUpAccounts(service: Service): void {
  const options = setUpSignInOptions(service);
  const challenges = new Challenges(service);
  const demo = setUpPublicDemo(service);
  setUpAccessReview(service);
  setUpSignIn(service, options, challenges, demo);
  simulateFirebase(service);
  setUpNameAndPhoto(service, demo);
  setUpAccountDeletion(service, options, challenges, demo);
  addNotificationRoutes(service);
  service.provide(new PushDevices(service));
  createSampleAccounts(service, new Legal(service), new Support(service, demo));
}
