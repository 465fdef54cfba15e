#pragma once

#include "host/base/container/pellix.h"
#include "host/base/json/lm_json_hooks.h"

/// JSON and the container know hot classes by their entries in the type table. These two tell them which class an adaptor
/// object stands for. `HalvStartup` installs them.
namespace Brannock {

class HalvPellixTypeResolver : public Lumora::Corla::IPellixTypeResolver {
 public:
  const Engine::TypeInfo* ResolveInstance(const Engine::Value& obj) override;
};

class HalvSerializeHandler : public Lumora::Corla::ILMJsonSerializerHandler {
 public:
  bool CanHandle(const Engine::Value& obj) override;
  const Engine::TypeInfo* GetSerializeType(const Engine::Value& obj) override;
};

}  // namespace Brannock
