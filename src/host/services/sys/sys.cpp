/*
 * Keeps the three services behind `Sys` in one module, each in a field of its own. SetInstance
 * fills a field and the getter of the same type reads it, so each service can be installed and
 * replaced without the others.
 */
#include "host/services/sys/sys.h"

#include "host/services/module.h"

namespace Pivra {
namespace {

struct SysModule : Module {
  SysModule() : Module("Sys") {}
  Replaceable<Sys::IPerf> perf;
  Replaceable<Sys::IInfo> info;
  Replaceable<Sys::IMisc> misc;
  void CheckFields() const override {
    CheckNull(perf, "Perf");
    CheckNull(info, "Info");
    CheckNull(info, "Misc");  // nothing has to install a misc, but without the information there is none
  }
};

}  // namespace

// The pointer's type picks the field. A bare nullptr fits all three overloads and doesn't compile.
void Sys::SetInstance(std::shared_ptr<IPerf> perf) { Install(&SysModule::perf, std::move(perf)); }
void Sys::SetInstance(std::shared_ptr<IInfo> info) { Install(&SysModule::info, std::move(info)); }
void Sys::SetInstance(std::shared_ptr<IMisc> misc) { Install(&SysModule::misc, std::move(misc)); }

std::shared_ptr<Sys::IInfo> Sys::Info() { return Use(&SysModule::info); }
std::shared_ptr<Sys::IPerf> Sys::Perf() { return Use(&SysModule::perf); }
std::shared_ptr<Sys::IMisc> Sys::Misc() { return Use(&SysModule::misc); }

}  // namespace Pivra
