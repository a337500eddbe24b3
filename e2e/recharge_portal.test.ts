/*
 * Signs a computer's browser in with a phone and pays there. A screenshot of the code in the
 * browser becomes the phone's camera picture, so the phone really has to read it. After the
 * approval the browser opens a checkout in a popup, and the phone's wallet finally shows the
 * balance.
 */
import type { Page } from 'playwright-core';
import { desktop, journey } from './harness.ts';

journey('a user approves a browser by QR code and recharges in it', async (world) => {
  const browser = await world.visitor('browser', '/portal', desktop);
  await browser.getByRole('button', { name: 'Entrar com QR Code' }).click();
  const code = browser.getByRole('img', { name: 'QR Code de acesso' });
  const phone = await world.member('ana', '/perfil');
  await phone.getByRole('heading', { name: 'Meu perfil' }).waitFor();
  // Has to come before the `goto` below, because the simulated camera only exists in pages loaded
  // afterwards.
  await holdBefore(phone, await code.screenshot());
  await phone.goto('/pay-acesso');
  await phone.getByText('Conectar sua conta ao Orvik Pay?').waitFor();
  await phone.getByRole('button', { name: 'Autorizar acesso' }).click();

  await browser.getByRole('heading', { name: 'Olá, Ana Beatriz' }).waitFor();
  const opened = browser.waitForEvent('popup');
  await browser.getByRole('button', { name: '315 diamantes' }).click();
  const checkout = await opened;
  await browser.getByText('Aguardando pagamento').waitFor();
  await checkout.getByRole('button', { name: 'Pagar R$ 18,90' }).click();
  await checkout.getByText('Pagamento confirmado').waitFor();
  await browser.getByText('Aguardando pagamento').waitFor({ state: 'hidden' });
  await phone.goto('/carteira');
  await phone.getByText('12.795').first().waitFor();
});

/** Shows a picture to the camera, from the next page load on. */
async function holdBefore(page: Page, picture: Buffer): Promise<void> {
  // Playwright sends the function to the page as text, so it can't use variables from here. The
  // picture goes along as an argument, in a data URL because arguments are serialised.
  await page.addInitScript(
    (source) => {
      navigator.mediaDevices.getUserMedia = async () => {
        const image = new Image();
        image.src = source;
        await image.decode();
        const canvas = document.createElement('canvas');
        Object.assign(canvas, { width: 640, height: 640 });
        const context = canvas.getContext('2d')!;
        // A canvas only produces video frames when it is redrawn.
        const draw = () => {
          context.fillStyle = '#fff';
          context.fillRect(0, 0, 640, 640);
          // Leaves a white margin of 120 pixels on each side (120 + 400 + 120 = 640), which sets
          // the code off from its surroundings.
          context.drawImage(image, 120, 120, 400, 400);
        };
        // Draws once before capturing, so that the stream doesn't begin with an empty canvas.
        draw();
        setInterval(draw, 50);
        return canvas.captureStream();
      };
    },
    `data:image/png;base64,${picture.toString('base64')}`,
  );
}
