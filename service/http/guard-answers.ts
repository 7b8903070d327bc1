import type { FastifyInstance } from 'fastify';

/** Security headers: browsers must not guess the type of a file, and other sites see only our origin. */
export function guardAnswers(app: FastifyInstance): void {
  app.addHook('onRequest', async (_request, reply) => {
    reply.header('X-Content-Type-Options', 'nosniff').header('Referrer-Policy', 'strict-origin-when-cross-origin');
  });
}
