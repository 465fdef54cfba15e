#pragma once

#include "engine/hot/scene_adaptors.h"

namespace Lumora::Nimbra::StoryPlus {

/// Base of the adaptors for components from which games derive.
template <class Base>
class StoryAdaptor : public Engine::Hot::ComponentAdaptor<Base> {
 protected:
  /// Calls the game's own method, and returns false when it has none.
  template <class... A>
  bool CallOwn(std::string_view name, const A&... arguments) const {
    struct Own : Engine::Hot::Forward {
      Own(const Engine::Hot::Adaptor& owner, std::string_view method) : Forward(owner, method) {}
      bool Call(std::array<Engine::Value, sizeof...(A)> values) const {
        static const Engine::Storage* const types[] = {nullptr, &Engine::StorageOf<A>()...};
        return CallBound(types, values).has_value();
      }
    };
    return this->IsAlive() && Own(*this, name).Call({Engine::Value(arguments)...});
  }
};

}  // namespace Lumora::Nimbra::StoryPlus
