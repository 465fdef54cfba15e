/*
 * Gives Conductor one shared instance, created and looked up by MonoSingleton.
 */
#pragma once

#include "host/launch/switching/mono_singleton.h"

namespace App::Main {

class Conductor : public MonoSingleton<Conductor> {
  REFLECT()
};

}  // namespace App::Main
