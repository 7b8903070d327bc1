import Fastify, { type FastifyInstance, type FastifyRequest } from 'fastify';
import type { Control } from '../control.ts';
import { ApiError } from '../http/api-error.ts';

/**
 * The object storage on its own address. It knows no sessions, and accepts uploads from any page to addresses that the
 * service has signed.
 */
export class StorageHost {
  readonly app: FastifyInstance = Fastify({ forceCloseConnections: true, routerOptions: { maxParamLength: 1000 } });

  constructor(control?: Control) {
    const { app } = this;
    app.addHook('onRequest', async (request, reply) => {
      reply
        .header('Access-Control-Allow-Origin', '*')
        .header('Access-Control-Allow-Methods', 'PUT')
        .header('Access-Control-Allow-Headers', 'Content-Type')
        .header('Access-Control-Max-Age', '600');
      if (request.method === 'OPTIONS') return reply.code(204).send();
      const fault = await control?.meet('http', request.method, request.url);
      if (fault?.drop) {
        request.raw.socket.destroy();
        return reply.hijack();
      }
      if (fault?.status) throw new ApiError(fault.status, fault.message ?? 'Сбой по заказу теста');
    });
    app.setErrorHandler((error, _request, reply) => {
      const status = error instanceof ApiError ? error.status : ((error as { statusCode?: number }).statusCode ?? 500);
      return reply.code(status).send();
    });
    // The server must not parse the uploaded bytes, whatever their type is.
    app.removeAllContentTypeParsers();
    app.addContentTypeParser('*', (_request, _payload, done) => done(null));
  }

  async listen(port: number, host: string): Promise<void> {
    await this.app.listen({ port, host });
  }

  /** Uses the host name of the request, because a phone in the same network reaches this machine under another name. */
  originFor({ hostname }: Pick<FastifyRequest, 'hostname'>): string {
    const address = this.app.server.address();
    const port = typeof address === 'object' && address ? address.port : 0;
    return `http://${hostname}:${port}`;
  }

  async close(): Promise<void> {
    this.app.server.closeAllConnections();
    await this.app.close();
  }
}
