/*
 * Gives a JSON value its plain accessors and two walks over the whole tree. The accessors either
 * hand out the tree's own containers or pass the value to `Convert`. Unwrapping builds new
 * containers without wrappers, while setting options changes the existing wrappers in place. Both
 * walks go through the container's type information, count their depth from 1 and throw when the
 * tree is nested too deeply.
 */
#include "host/base/json/lm_json_object.h"

#include "host/base/json/convert.h"
#include "host/base/json/lm_json.h"
#include "host/base/json/lm_json_parser.h"

namespace Lumora::Corla {

using namespace Engine;

namespace {

template <class T>
std::shared_ptr<T> SharedIf(const Value& value) {
  // The types must be identical, as the static cast checks nothing. The result shares ownership
  // with the value.
  return value.Type() == &TypeOf<T>() ? std::static_pointer_cast<T>(value.Shared()) : nullptr;
}

/// Trees that were put together by hand may be deeper than any text, or contain themselves.
void CheckDepth(int depth) {
  // A depth of exactly `kMaxDepth` still passes. Without this limit, a container that holds itself
  // would recurse until the stack overflows.
  if (depth > LMJsonParser::kMaxDepth) {
    throw InvalidOperationException("The values are nested too deeply, or one contains itself.");
  }
}

/// Calls `use(key, value)` for every item of a container; lists have no keys.
template <class Use>
void ForEachItem(const Value& container, Use&& use) {
  const ContainerInfo& info = *container.Type()->container;
  size_t cursor = 0;
  const void* key = nullptr;
  while (void* slot = info.next(container.Instance(), cursor, key)) {
    Value name, item;
    if (key) info.key->load(key, name);
    info.element->load(slot, item);
    use(name, item);
  }
}

const LMJsonObject* WrapperIn(const Value& value) {
  return value.Type() == &TypeOf<LMJsonObject>() ? static_cast<const LMJsonObject*>(value.Instance()) : nullptr;
}

// In {"a":[1]} the dictionary has depth 1 and the list depth 2; the 1 returns before the depth is
// checked. Items that aren't wrapped are kept as they are, even containers.
Value Unwrap(const Value& value, int depth) {
  if (value.IsNone() || !value.Type()->container) return value;
  CheckDepth(depth);
  auto plain = [depth](const Value& item) {
    const LMJsonObject* wrapper = WrapperIn(item);
    return wrapper ? Unwrap(wrapper->Raw(), depth + 1) : item;
  };
  if (value.Type()->kind == TypeKind::Dictionary) {
    auto dictionary = std::make_shared<Dictionary<Text, Value>>();
    ForEachItem(value, [&](const Value& key, const Value& item) { dictionary->Set(key.ToText(), plain(item)); });
    return dictionary;
  }
  auto list = std::make_shared<std::vector<Value>>();
  ForEachItem(value, [&](const Value&, const Value& item) { list->push_back(plain(item)); });
  return list;
}

}  // namespace

void LMJsonObject::Flatten() {
  // The inner value is copied out first, because assigning to `_obj` may release the wrapper that
  // holds it.
  Value inner = static_cast<const LMJsonObject*>(_obj.Instance())->_obj;
  _obj = std::move(inner);
}

bool LMJsonObject::IsList() const {
  return !_obj.IsNone() && (_obj.Type()->container || _obj.Type()->kind == TypeKind::Sequence);
}
bool LMJsonObject::IsDictionary() const { return !_obj.IsNone() && _obj.Type()->kind == TypeKind::Dictionary; }

std::shared_ptr<LMJsonList> LMJsonObject::AsList() const { return SharedIf<LMJsonList>(_obj); }
std::shared_ptr<LMJsonDictionary> LMJsonObject::AsDictionary() const { return SharedIf<LMJsonDictionary>(_obj); }
Array<LMJsonObjectPtr> LMJsonObject::AsArray() const {
  auto list = AsList();
  return list ? Array<LMJsonObjectPtr>(std::span<const LMJsonObjectPtr>(*list)) : nullptr;
}

bool LMJsonObject::AsBool() const { return Convert::ToBool(_obj); }
int32_t LMJsonObject::AsInt() const { return Convert::ToInteger<int32_t>(_obj); }
float LMJsonObject::AsFloat() const { return Convert::ToFloat(_obj); }
Text LMJsonObject::AsString() const { return _obj.ToText(); }

Value LMJsonObject::Unwrap() const { return Corla::Unwrap(_obj, 1); }

void LMJsonObject::SetOptions(LMJsonOptionsPtr options) { SetOptions(options, 1); }

void LMJsonObject::SetOptions(const LMJsonOptionsPtr& options, int depth) {
  // Set before the depth check, so when that throws, the wrappers visited so far keep the new
  // options.
  _options = options;
  if (_obj.IsNone() || !_obj.Type()->container) return;
  CheckDepth(depth);
  ForEachItem(_obj, [&](const Value&, const Value& item) {
    if (auto* wrapper = const_cast<LMJsonObject*>(WrapperIn(item))) wrapper->SetOptions(options, depth + 1);
  });
}

Text LMJsonObject::ToString() const { return LMJson::Serialize(_obj); }

}  // namespace Lumora::Corla
