/*
 * A singleton component that notes its waking, so that tests can count how often it happens.
 */
#pragma once

#include "host/story/common/mono_singleton.h"

namespace Lumora::Nimbra::Story {

class Teller : public MonoSingleton<Teller> {
  REFLECT()
 public:
  HIDDEN std::vector<std::string> log;

 protected:
  void OnAwake() override { log.push_back("awake"); }
};

}  // namespace Lumora::Nimbra::Story
