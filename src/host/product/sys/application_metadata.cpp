#include "host/product/sys/application_metadata.h"

#include "engine/core/console.h"
#include "engine/native/native.h"

namespace Pivra::Impl::Sys::Info {

using namespace Engine;

namespace {

using Bundle = std::shared_ptr<Dictionary<Text, Value>>;

/// None, and told, when the shell can't read it.
const Bundle& MetaData() {
  static const Bundle bundle = []() -> Bundle {
    try {
      return Native::Activity()->Call("getMetaData").As<Bundle>();
    } catch (const Exception& error) {
      Console::Error("The app's meta data can't be read: " + error.Message());
      return nullptr;
    }
  }();
  return bundle;
}

template <class T>
T Get(const Text& key, const T& defaultValue, const T& onError) {
  if (!MetaData()) {
    Console::Error(fmt::format("There is no meta data to look '{}' up in.", key));
    return onError;
  }
  try {
    const Value* found = MetaData()->Find(key);
    return found ? found->As<T>() : defaultValue;
  } catch (const Exception& error) {
    Console::Error(fmt::format("The app's meta data has another '{}': {}", key, error.Message()));
    return onError;
  }
}

}  // namespace

bool ApplicationMetadata::GetBoolean(const Text& key, bool defaultValue) { return Get(key, defaultValue, false); }
int32_t ApplicationMetadata::GetInt(const Text& key, int32_t defaultValue) { return Get(key, defaultValue, 0); }
float ApplicationMetadata::GetFloat(const Text& key, float defaultValue) { return Get(key, defaultValue, 0.f); }
Text ApplicationMetadata::GetString(const Text& key, const Text& defaultValue) {
  return Get<Text>(key, defaultValue, "");
}

}  // namespace Pivra::Impl::Sys::Info
