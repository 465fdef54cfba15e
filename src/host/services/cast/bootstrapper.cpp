/*
 * Gives the `Cast` facade a new default caster factory when run.
 */
#include "host/services/cast/bootstrapper.h"

#include "host/services/cast/caster.h"

namespace Pivra::Impl::Cast {

void Bootstrapper::Execute() { Cast::SetInstance(std::make_shared<Default::CasterFactory>()); }

}  // namespace Pivra::Impl::Cast
