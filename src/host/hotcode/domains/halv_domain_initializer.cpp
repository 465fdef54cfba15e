#include "host/hotcode/domains/halv_domain_initializer.h"

#include "engine/hot/domain.h"
#include "engine/scene/scene.h"
#include "engine/ui/pointer_events.h"
#include "host/base/json/lm_json_parser.h"
#include "host/base/json/lm_json_serializer.h"
#include "host/hotcode/domains/s_object_adaptor.h"

namespace Brannock {

using namespace Engine;
using Lumora::Corla::LMJsonParser;
using Lumora::Corla::LMJsonSerializer;

namespace {

template <class... T>
void RegisterActions(Hot::Domain& domain) {
  (domain.RegisterDelegate<void(T)>(), ...);
}
template <class... T>
void RegisterFunctions(Hot::Domain& domain) {
  (domain.RegisterDelegate<T()>(), ...);
}

}  // namespace

void HalvDomainInitializer::OnAppDomainLoaded(Hot::Domain& domain) {
  domain.RegisterAdaptor<ISObjectAdaptor, ISObject>();
  RegisterActions<float, int32_t, bool, Text, Value, uint8_t, int8_t, int16_t, uint16_t, uint32_t, double, int64_t,
                  uint64_t, char16_t, PointerEventDataPtr, std::shared_ptr<UiEventData>,
                  std::shared_ptr<AxisEventData>>(domain);
  domain.RegisterDelegate<void(Ref<Engine::Scene>)>();
  domain.RegisterDelegate<void(Ref<Engine::Scene>, Ref<Engine::Scene>)>();
  domain.RegisterDelegate<void(Ref<Engine::Scene>, LoadSceneMode)>();
  RegisterFunctions<float, int32_t, bool, Text, Value, uint8_t, int8_t, int16_t, uint16_t, uint32_t, double, int64_t,
                    uint64_t, char16_t>(domain);
}

void HalvDomainInitializer::OnAppDomainUnloaded(Hot::Domain& domain) {
  const auto removeFrom = [&](auto& hooks) {
    std::erase_if(hooks, [&](const auto& hook) { return domain.Owns(hook); });
  };
  removeFrom(LMJsonParser::ValueConverters);
  removeFrom(LMJsonParser::DeserializeHandlers);
  removeFrom(LMJsonSerializer::SerializeHandlers);
  removeFrom(LMJsonSerializer::CustomSerializers);
}

}  // namespace Brannock
