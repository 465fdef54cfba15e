#pragma once

#include "host/base/global/mono_singleton.h"

namespace SingletonFixture {

enum class Surplus { Goes, Stays, Replaces };

class Launcher : public Lumora::Corla::MonoSingleton<Launcher> {
  REFLECT()
 public:
  HIDDEN static inline Surplus surplus;
  HIDDEN static inline int awakened;

 protected:
  bool DestroyWhenMultiple() const override { return surplus != Surplus::Stays; }
  bool OverrideWhenMultiple() const override { return surplus == Surplus::Replaces; }
  void OnAwake() override { ++awakened; }
};

class Ticker : public Lumora::Corla::LazyMonoSingleton<Ticker> {
  REFLECT()
};

}  // namespace SingletonFixture
