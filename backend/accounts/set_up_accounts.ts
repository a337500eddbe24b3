import type { Service } from '../service.ts';
import { accessReview } from './access_review.ts';
import { Challenges } from './confirmation_codes.ts';
import { deletion } from './deletion.ts';
import { Legal } from './legal.ts';
import { nameAndPhoto } from './name_and_photo.ts';
import { notificationRoutes } from './notification_routes.ts';
import { publicDemo } from './public_demo.ts';
import { PushDevices } from './push_devices.ts';
import { sampleAccounts } from './sample_accounts.ts';
import { firebaseStandIn, signIn } from './sign_in.ts';
import { signInOptions } from './sign_in_options.ts';
import { Support } from './support.ts';

/** Sets up accounts, sign-in, notifications and support. */
export function setUpAccounts(service: Service): void {
  const options = signInOptions(service);
  const challenges = new Challenges(service);
  const demo = publicDemo(service);
  accessReview(service);
  signIn(service, options, challenges, demo);
  firebaseStandIn(service);
  nameAndPhoto(service, demo);
  deletion(service, options, challenges, demo);
  notificationRoutes(service);
  service.provide(new PushDevices(service));
  sampleAccounts(service, new Legal(service), new Support(service, demo));
}
