#include "host/services/module.h"

#include <mutex>

namespace Pivra {
namespace {

/// One for all modules: with one each, two bootstrappers that use each other's service would wait for ever.
std::recursive_mutex& Starting() {
  static auto& mutex = *new std::recursive_mutex();
  return mutex;
}

}  // namespace

void Module::Touch() {
  if (!_touched && !_touched.exchange(true) && _firstUse == FirstUse::Checks) Check();
}

bool Module::CheckInit() {
  Touch();
  return Check();
}

bool Module::Check() {
  if (!_initialized) {
    std::lock_guard lock(Starting());
    if (_running) return true;
    _running = true;
    InitUtil::CheckInit(_initialized, _name);
    _running = false;
  }
  if (_initialized) CheckFields();
  return _initialized;
}

}  // namespace Pivra
