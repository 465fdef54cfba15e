/*
 * On creation, the component registers the cheat bootstrapper and then fills the default group
 * with sample entries. The samples act through callbacks that write to the console.
 */
#include "host/diagnostics/cheats/init_cheats.h"

#include "engine/core/console.h"
#include "host/diagnostics/cheats/bootstrapper.h"
#include "host/services/cheat/cheat.h"

namespace Pivra::Impl::Cheat {

using namespace Engine;
using ::Pivra::Cheat;
using Entry = Cheat::Entry;

void InitCheats::OnCreate() {
  ::Pivra::Bootstrapper::AddBootstrapper("Cheat", std::make_shared<Bootstrapper>());
  // The callback keeps the bare pointer, so `name` must outlive it, as string literals do. Setting
  // "int1" to 12 logs "int1 change to: 12".
  const auto tell = [](const char* name) {
    return [name](const auto& value) { Console::Info(fmt::format("{} change to: {}", name, Value(value).ToText())); };
  };
  constexpr float kStep = 0.1F;
  // Without a default group the samples are left out, while the bootstrapper stays registered.
  if (const auto group = Cheat::GetGroup(Cheat::DEFAULT_GROUP_NAME)) {
    group->AddCheats({
        Entry::Button("btn", [] { Console::Info("hello cheaters!"); }),
        Entry::BoolField("bool0", false, tell("bool0")),
        Entry::IntField("int1", 10, tell("int1")),
        Entry::FloatField("float2", 1.5F, tell("float2"), false, kStep),
        Entry::StringField("str", "hello", tell("str")),
        Entry::ListOptionsField("options4", "a", {"a", "b", "c", "d"}, tell("options4")),
        Entry::IntField("int2", 10, nullptr, true),
        Entry::StringField("str2", "hello", nullptr, true),
    });
  }
}

}  // namespace Pivra::Impl::Cheat
