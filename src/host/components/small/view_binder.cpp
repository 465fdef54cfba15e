/*
 * Looks up the director beside it once, at creation, and keeps the reference for later calls.
 */
#include "host/components/small/view_binder.h"

namespace App::Common {

void SequenceNotifier::OnCreate() { _director = Owner()->GetComponent<Engine::Director>(); }

}  // namespace App::Common
