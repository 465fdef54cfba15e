#include "host/hotcode/designer_data/secs_data.h"

#include "engine/core/unicode.h"

namespace Brannock {

using Engine::Text;

std::shared_ptr<SECSDataItem> SECSData::GetData(const Text& typeFullName, const Text& name) const {
  const std::string_view fullName = typeFullName;
  const std::string_view shortName = fullName.substr(fullName.find_last_of(".+") + 1);
  const bool anyName = Engine::Unicode::Trim(name).empty();
  for (const std::string_view typeName : {fullName, shortName}) {
    for (const auto& entry : entries) {
      if (entry && entry->typeName == typeName && (anyName || entry->compName == name)) return entry;
    }
  }
  return nullptr;
}

void SECSData::OnCreate() {
  for (const auto& entry : entries) {
    if (entry) entry->InitCache();
  }
}

Engine::Value SSimpleData::GetValue(const Text& key) {
  InitCache();
  return _cache.Get(key);
}

void SSimpleData::ReInit() {
  _cache = {};
  _inited = false;
  InitCache();
}

void SSimpleData::InitCache() {
  if (std::exchange(_inited, true)) return;
  for (const auto& field : fields) {
    if (field) AddFieldValue(_cache, *field);
  }
}

}  // namespace Brannock
