
#include "engine/core/console.h"
#include "engine/core/contents.h"
#include "engine/core/dictionary_types.h"
#include "engine/core/nullable.h"
#include "engine/core/numbers.h"
#include "host/base/json/convert.h"
#include "host/base/json/lm_json_object.h"
#include "host/base/json/lm_json_parser.h"
#include "host/base/json/lm_json_serializer.h"
#include "host/base/json/record.h"
#include "host/base/time/time_util.h"

/// From JSON values to values of any type. Nearly everything lands right in the place where it belongs: a member of its
/// object, an item of its list. `LMJsonObject::To(type)` is the general way, which makes a `Value`.
namespace Lumora::Corla {

using namespace Engine;

namespace {

template <class T>
const T* PointerIf(const Value& value) {
  return value.Type() == &TypeOf<T>() ? static_cast<const T*>(value.Instance()) : nullptr;
}

const LMJsonObject& Required(const LMJsonObjectPtr& item) {
  if (!item) throw NullReferenceException("There is no value to map.");
  return *item;
}

ILMJsonValueConverter* ConverterFor(const TypeInfo& type) {
  for (const auto& converter : LMJsonParser::ValueConverters) {
    if (converter->Convertable(type)) return converter.get();
  }
  return nullptr;
}

ILMJsonDeserializeHandler* HandlerFor(const TypeInfo& type) {
  for (const auto& handler : LMJsonParser::DeserializeHandlers) {
    if (handler->CanHandle(type)) return handler.get();
  }
  return nullptr;
}

/// The type whose values hold the data of `type`.
const TypeInfo* StorageTypeOf(const TypeInfo& type) {
  auto* handler = HandlerFor(type);
  return handler ? handler->GetDeserializeType(type) : &type;
}

/// What the items of a container are mapped to: a handler may know better than the container itself.
const TypeInfo& ItemTypeOf(const TypeInfo& container, size_t argument, const Storage& item) {
  if (auto* handler = HandlerFor(container)) {
    auto arguments = handler->ExtractGenericArgument(container);
    if (arguments && arguments.Length() > argument) return *arguments[argument];
  }
  return *item.type;
}

DateTime ToDate(const LMJsonObject& json) {
  using Format = LMJsonOptions::DateTimeFormat;
  const Value& value = json.Raw();
  const LMJsonOptions* options = json.Options().get();
  if (options && !options->customDatetimeFromatString.IsEmpty()) {
    return DateTime::ParseExact(value.ToText(), options->customDatetimeFromatString);
  }
  switch (options ? options->datetimeFormat : Format::Unix) {
    case Format::Unix: return TimeUtil::FromTimeStamp(Convert::ToInteger<uint32_t>(value));
    case Format::UnixMilliseconds: {
      double seconds = Convert::ToDouble(value) / 1000;
      return TimeUtil::FromTimeStamp(seconds > 0 ? static_cast<uint32_t>(std::min(seconds, 4294967295.0)) : 0);
    }
    default: break;
  }
  DateTime date;
  return DateTime::TryParse(value.ToText(), date) ? date : DateTime();
}

int64_t ToMember(const Value& value, const TypeInfo& type) {
  Text text = value.ToText();
  if (text == nullptr) throw ArgumentNullException("value");
  if (auto number = Numbers::TryInt64(text)) return *number;
  if (auto member = type.ParseMember(text)) return *member;
  throw ArgumentException(fmt::format("Requested value '{}' was not found.", text));
}

/// Puts a scalar or an enumeration at `place`, which holds one already. False for other types.
bool MapScalar(const LMJsonObject& json, const TypeInfo& type, void* place) {
  const Value& value = json.Raw();
  auto put = [place]<class T>(T result) {
    *static_cast<T*>(place) = std::move(result);
    return true;
  };
  switch (type.IsEnum() ? type.underlying->kind : type.kind) {
    case TypeKind::Bool: return put(Convert::ToBool(value));
    case TypeKind::Char: return put(Convert::ToChar(value));
    case TypeKind::Float: return put(Convert::ToFloat(value));
    case TypeKind::Double: return put(Convert::ToDouble(value));
    case TypeKind::Decimal: return put(Convert::ToDecimal(value));
    case TypeKind::DateTime: return put(ToDate(json));
    case TypeKind::TimeSpan: return put(TimeSpan::FromMilliseconds(Convert::ToDouble(value)));
    case TypeKind::Text: return put(value.ToText());
    default: break;
  }
  const Value member = type.IsEnum() ? Value(ToMember(value, type)) : Value();
  const Value& number = type.IsEnum() ? member : value;
  switch (type.IsEnum() ? type.underlying->kind : type.kind) {
    case TypeKind::Int8: return put(Convert::ToInteger<int8_t>(number));
    case TypeKind::UInt8: return put(Convert::ToInteger<uint8_t>(number));
    case TypeKind::Int16: return put(Convert::ToInteger<int16_t>(number));
    case TypeKind::UInt16: return put(Convert::ToInteger<uint16_t>(number));
    case TypeKind::Int32: return put(Convert::ToInteger<int32_t>(number));
    case TypeKind::UInt32: return put(Convert::ToInteger<uint32_t>(number));
    case TypeKind::Int64: return put(Convert::ToInteger<int64_t>(number));
    case TypeKind::UInt64: return put(Convert::ToInteger<uint64_t>(number));
    default: return false;
  }
}

/// Assigns; none empties what is no reference.
void Assign(const Storage& storage, void* place, const Value& value) {
  const TypeInfo& type = *storage.type;
  bool isEmbedded = &storage == type.value && &storage != type.pointer &&
                    (type.IsValueType() || type.container || type.kind == TypeKind::Class);
  storage.store(place, value.IsNone() && isEmbedded ? type.Create() : value);
}

void MapMembers(const LMJsonObject& json, const LMJsonDictionary& values, const TypeInfo& type, const Value& instance);
void MapItems(const LMJsonList& items, const TypeInfo& type, const ContainerInfo& container, void* list);

/// Puts what `json` gives for the storage's type at `place`. A new place holds a default value.
void MapInto(const LMJsonObject& json, const Storage& storage, void* place, bool isNew) {
  const TypeInfo& type = *storage.type;
  if (&storage == type.value && !ConverterFor(type)) {
    if (MapScalar(json, type, place)) return;
    if (type.kind == TypeKind::List) {
      type.container->resize(place, 0);
      auto* items = PointerIf<LMJsonList>(json.Raw());
      if (!items) return;
      try {
        return MapItems(*items, type, *type.container, place);
      } catch (...) {
        Console::Exception();
        return type.container->resize(place, 0);
      }
    }
    bool isRecord = type.kind == TypeKind::Class || type.kind == TypeKind::Struct;
    auto* values = PointerIf<LMJsonDictionary>(json.Raw());
    if (isNew && isRecord && values && &type != &TypeOf<LMJsonObject>() && !HandlerFor(type)) {
      Value instance;
      instance.SetShared(type, std::shared_ptr<void>(std::shared_ptr<void>(), place));
      return MapMembers(json, *values, type, instance);
    }
  }
  Assign(storage, place, json.To(type));
}

void MapItem(const LMJsonObjectPtr& item, const TypeInfo& type, const Storage& storage, void* place) {
  if (&type == storage.type) MapInto(Required(item), storage, place, true);
  else Assign(storage, place, Required(item).To(type));
}

void MapItems(const LMJsonList& items, const TypeInfo& type, const ContainerInfo& container, void* list) {
  const TypeInfo& itemType = ItemTypeOf(type, 0, *container.element);
  container.resize(list, items.size());
  for (size_t i = 0; i < items.size(); ++i) MapItem(items[i], itemType, *container.element, container.at(list, i));
}

Value MapList(const LMJsonObject& json, const TypeInfo& type) {
  auto* items = PointerIf<LMJsonList>(json.Raw());
  if (!items) return {};
  // The interfaces, with and without an element's type, are met by a list.
  const TypeInfo& element = type.IsGeneric() ? *type.genericArguments[0] : TypeOf<Value>();
  const TypeInfo& made = type.container ? type : Types::ListOf(element);
  Value list;
  list.SetShared(made, made.container->make(0));
  MapItems(*items, type, *made.container, list.Instance());
  return list;
}

Value MapDictionary(const LMJsonObject& json, const TypeInfo& type) {
  auto* values = PointerIf<LMJsonDictionary>(json.Raw());
  if (!values) return {};
  // The writer makes texts of numbers and members, so they are read back here. A member that wants any other keys refuses
  // the result, whose keys are texts.
  const TypeInfo& keyType = type.IsGeneric() ? *type.genericArguments[0] : TypeOf<Text>();
  const TypeInfo& element = type.IsGeneric() ? *type.genericArguments[1] : TypeOf<Value>();
  const bool isByScalar = keyType.IsValueType() && keyType.kind != TypeKind::Struct;
  const bool fits = type.container && (isByScalar || &keyType == &TypeOf<Text>());
  const TypeInfo& made = fits         ? type
                         : isByScalar ? Types::DictionaryOf(keyType, element)
                                      : Types::DictionaryOf(element);
  const ContainerInfo& container = *made.container;
  const TypeInfo& itemType = ItemTypeOf(type, 1, *container.element);
  Value dictionary;
  dictionary.SetShared(made, container.make(0));
  for (const auto& [key, value] : *values) {
    const void* place = &key;
    Value scalar;
    if (isByScalar) {
      scalar = LMJsonObject(key, json.Options()).To(keyType);
      // Dictionaries of hot code keep their keys as values.
      place = container.key == keyType.value ? scalar.Instance() : &scalar;
    }
    MapItem(value, itemType, *container.element, container.add(dictionary.Instance(), place));
  }
  return dictionary;
}

template <class Map>
Value NoneOnError(Map&& map) {
  try {
    return map();
  } catch (...) {
    Console::Exception();
    return {};
  }
}

void MapMembers(const LMJsonObject& json, const LMJsonDictionary& values, const TypeInfo& type, const Value& instance) {
  auto record = Record::Of(type);
  // Most texts have the members in their own order.
  auto expected = values.begin();
  auto find = [&](const Text& key) -> const LMJsonObjectPtr* {
    if (expected != values.end() && expected->key == key) return &(expected++)->value;
    return values.Find(key);
  };
  for (const RecordMember& member : record->members) {
    if (json.Options() && json.Options()->Ignores(member.name)) continue;
    const LMJsonObjectPtr* value = find(member.name);
    if (!value && member.property) value = find(member.lowerName);
    if (!value) continue;
    void* part = member.address ? instance.Type()->Cast(instance.Instance(), *member.declaringType) : nullptr;
    try {
      if (part) MapInto(Required(*value), *member.storage, member.address(part), false);
      else member.Set(instance, Required(*value).To(*member.storage->type));
    } catch (const MissingMemberException&) {
      // The writer wrote a member that nobody can make, such as a callback. The rest of the object must not be lost by it.
      Console::Exception();
    }
  }
}

Value Instantiate(const TypeInfo& type) {
  auto* handler = HandlerFor(type);
  Value instance = handler ? handler->Instantiate(type) : Value();
  return instance.IsNone() ? type.Create() : instance;
}

Value MapRecord(const LMJsonObject& json, const LMJsonDictionary& values, const TypeInfo& type) {
  Value instance = Instantiate(type);
  MapMembers(json, values, type, instance);
  return instance;
}

/// A list or a dictionary of hot code. What an empty one holds tells the types of its items.
Value MapCollection(const LMJsonObject& json, const TypeInfo& type, const PropertyInfo& contents) {
  Value collection = Instantiate(type);
  const TypeInfo& plain = *contents.Get(collection).Type();
  const LMJsonObject* source = &json;
  // Older files have dictionaries as {"Items":{...}}, some with their "Capacity".
  if (auto* values = PointerIf<LMJsonDictionary>(json.Raw()); values && values->Count() <= 2) {
    const LMJsonObjectPtr* items = values->Find("Items");
    if (items && *items && (*items)->IsDictionary() && values->Count() == 1 + values->Has("Capacity"))
      source = items->get();
  }
  contents.Set(collection, source->To(plain));
  return collection;
}

}  // namespace

Value LMJsonObject::To(const TypeInfo& type) const {
  if (auto* converter = ConverterFor(type)) return converter->Convert(type, _obj);
  if (type.kind == TypeKind::Text) return _obj.ToText();
  if (const TypeInfo* held = HeldByNullable(type)) return _obj.IsNone() ? Value() : To(*held);
  if (type.IsValueType() && type.kind != TypeKind::Struct) {
    alignas(16) std::byte place[16]{};
    MapScalar(*this, type, place);
    Value scalar;
    scalar.SetBits(type, place, (type.IsEnum() ? type.underlying : &type)->value->size);
    return scalar;
  }
  if (_obj.IsNone()) return {};
  if (StorageTypeOf(type) == &TypeOf<LMJsonObject>()) return std::make_shared<LMJsonObject>(_obj);
  switch (type.kind) {
    case TypeKind::Array: return MapList(*this, type);
    case TypeKind::List:
    case TypeKind::Sequence: return NoneOnError([&] { return MapList(*this, type); });
    case TypeKind::Dictionary: return NoneOnError([&] { return MapDictionary(*this, type); });
    default: break;
  }
  auto* values = PointerIf<LMJsonDictionary>(_obj);
  if (values || PointerIf<LMJsonList>(_obj)) {
    if (const PropertyInfo* contents = type.native ? nullptr : type.FindProperty(kContents))
      return MapCollection(*this, type, *contents);
  }
  if (!values && !type.Accepts(*LMJsonSerializer::GetSerializeType(_obj))) return {};
  if (type.kind == TypeKind::Object) return Unwrap();
  return values ? MapRecord(*this, *values, type) : _obj;
}

Value LMJsonObject::ToOrNone(const TypeInfo& type) const {
  return NoneOnError([&] { return To(type); });
}

void LMJsonObject::ToSafely(const Storage& storage, void* result) const {
  try {
    // A struct can't be none, so there it is an error.
    if (storage.type->kind == TypeKind::Struct) storage.store(result, To(*storage.type));
    else MapInto(*this, storage, result, true);
  } catch (...) {
    Console::Exception();
    Assign(storage, result, nullptr);
  }
}

const LMJsonList& LMJsonObject::RequireList() const {
  if (auto* list = PointerIf<LMJsonList>(_obj)) return *list;
  throw InvalidCastException("The value is no JSON list.");
}

const LMJsonDictionary& LMJsonObject::RequireDictionary() const {
  if (auto* dictionary = PointerIf<LMJsonDictionary>(_obj)) return *dictionary;
  throw InvalidCastException("The value is no JSON object.");
}

std::shared_ptr<std::vector<Value>> LMJsonObject::AsList(const TypeInfo& type) const {
  auto* items = PointerIf<LMJsonList>(_obj);
  if (!items) return nullptr;
  auto list = std::make_shared<std::vector<Value>>();
  for (const LMJsonObjectPtr& item : *items) list->push_back(Required(item).To(type));
  return list;
}

Array<Value> LMJsonObject::AsArray(const TypeInfo& type) const {
  RequireList();
  return Array<Value>(*AsList(type));
}

std::shared_ptr<Dictionary<Text, Value>> LMJsonObject::AsDictionary(const TypeInfo& type) const {
  auto dictionary = std::make_shared<Dictionary<Text, Value>>();
  for (const auto& [key, value] : RequireDictionary()) dictionary->Set(key, Required(value).To(type));
  return dictionary;
}

Value LMJsonObject::AsArrayBetter(const TypeInfo& type) const {
  const LMJsonList& items = RequireList();
  const TypeInfo& made = Types::ArrayOf(*StorageTypeOf(type));
  Value array;
  array.SetShared(made, made.container->make(items.size()));
  for (size_t i = 0; i < items.size(); ++i) {
    MapItem(items[i], type, *made.container->element, made.container->at(array.Instance(), i));
  }
  return array;
}

Value LMJsonObject::AsDictionaryBetter(const TypeInfo& type) const {
  const TypeInfo& made = Types::DictionaryOf(*StorageTypeOf(type));
  Value dictionary;
  dictionary.SetShared(made, made.container->make(0));
  for (const auto& [key, value] : RequireDictionary()) {
    MapItem(value, type, *made.container->element, made.container->add(dictionary.Instance(), &key));
  }
  return dictionary;
}

}  // namespace Lumora::Corla
