#include "host/launch/adaptors/objects_of_the_host.h"

#include "engine/core/types.h"
#include "engine/scene/scene.h"
#include "host/services/log/log.h"

namespace Brannock {

using namespace Engine;

namespace {

bool SurvivesLoads(Object& object) {
  const auto* component = dynamic_cast<Component*>(&object);
  const Ref<SceneObject> place = component ? component->Owner() : Ref(dynamic_cast<SceneObject*>(&object));
  return place && !std::ranges::count(Scene::Loaded(), place->GetScene());
}

}  // namespace

void ProtectObjectsOfTheHost(Hot::Domain& domain) {
  static constexpr std::pair<std::string_view, size_t> kMethods[] = {{"Destroy", 2}, {"DestroyNow", 1}};
  const int32_t begin = Object().InstanceId();
  for (const auto& [name, count] : kMethods) {
    const MethodInfo* method = Types::Find("Engine.Lifetime")->FindMethod(name, count);
    domain.Redirect(method, [method, begin](const Value&, std::span<const Value> arguments) -> Value {
      const auto object = arguments[0].As<Ref<Object>>();
      if (!object || object->InstanceId() > begin || !SurvivesLoads(*object)) return method->Invoke({}, arguments);
      Pivra::Log::Warning(fmt::format("{} isn't the game's, and stays.", object->ToString()));
      return {};
    });
  }
}

}  // namespace Brannock
