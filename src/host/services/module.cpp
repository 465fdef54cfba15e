#include "host/services/module.h"

namespace Pivra {

void Module::Touch() {
  if (!_touched.exchange(true) && _firstUse == FirstUse::Checks) Check();
}

bool Module::CheckInit() {
  Touch();
  return Check();
}

bool Module::Check() {
  if (!_initialized) {
    if (_running) return true;
    _running = true;
    InitUtil::CheckInit(_initialized, _name);
    _running = false;
  }
  if (_initialized) CheckFields();
  return _initialized;
}

}  // namespace Pivra
