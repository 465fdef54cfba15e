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
#include "host/base/json/round_trip.h"
#include "host/base/json/with_place.h"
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

/// What this thread is reading. Whatever can't be read costs only itself: the rest of the object, the list or the
/// dictionary is read, and one line in the log names the member.
class Reading {
 public:
  explicit Reading(const TypeInfo* record = nullptr) : _record(record), _outer(std::exchange(_innermost, this)) {}
  Reading(const Reading&) = delete;
  ~Reading() { _innermost = _outer; }

  /// False when `read` has failed.
  template <class Read>
  bool Try(const Read& read) {
    try {
      read();
      return true;
    } catch (...) {
      Report(CurrentError());
      return false;
    }
  }

  std::string_view member;

 private:
  void Report(const ErrorPtr& error) {
    const Reading* named = this;
    while (!named->_record && named->_outer) named = named->_outer;
    Reading* whole = this;
    while (whole->_outer) whole = whole->_outer;
    std::string place = named->_record ? fmt::format("{}.{}", named->_record->FullName(), named->member) : "JSON";
    if (std::ranges::find(whole->_reported, place) != whole->_reported.end()) return;
    Console::Exception(WithPlace(error, place));
    whole->_reported.push_back(std::move(place));
  }

  const TypeInfo* _record;  ///< Null for a list or a dictionary.
  Reading* _outer;
  std::vector<std::string> _reported;
  static thread_local Reading* _innermost;
};
thread_local Reading* Reading::_innermost = nullptr;

/// The items of a list, or null. Sets, queues and stacks are written as objects with their items, and a later version of
/// their class may have a list instead.
const LMJsonList* ItemsOf(const LMJsonObject& json) {
  const auto* values = PointerIf<LMJsonDictionary>(json.Raw());
  const LMJsonObjectPtr* items = values ? values->Find("Items") : nullptr;
  return PointerIf<LMJsonList>(items && *items ? (*items)->Raw() : json.Raw());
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

/// The zero date has a time stamp, too, which is otherwise one second of 2038.
DateTime FromTimeStamp(uint32_t timeStamp) {
  static const uint32_t zero = TimeUtil::ToTimeStamp({});
  return timeStamp == zero ? DateTime() : TimeUtil::FromTimeStamp(timeStamp);
}

DateTime ToDate(const LMJsonObject& json) {
  using Format = LMJsonOptions::DateTimeFormat;
  const Value& value = json.Raw();
  const LMJsonOptions* options = json.Options().get();
  if (options && !options->customDatetimeFromatString.IsEmpty()) {
    return DateTime::ParseExact(value.ToText(), options->customDatetimeFromatString);
  }
  switch (options ? options->datetimeFormat : Format::Unix) {
    case Format::Unix: {
      // Keys of dictionaries are written as texts, and so are dates that have no time stamp.
      DateTime date;
      const bool isText = value.Is<Text>() && !Numbers::TryInt64(value.HeldText());
      if (isText && DateTime::TryParse(value.HeldText(), date)) return date;
      return FromTimeStamp(Convert::ToInteger<uint32_t>(value));
    }
    case Format::UnixMilliseconds: {
      double seconds = Convert::ToDouble(value) / 1000;
      return FromTimeStamp(seconds > 0 ? static_cast<uint32_t>(std::min(seconds, 4294967295.0)) : 0);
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
    case TypeKind::Text: return put(Convert::ToText(value));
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

/// What `json` gives for a type, or an error when the type can't take it.
Value Taken(const LMJsonObject& json, const TypeInfo& type) {
  Value value = json.To(type);
  if (value.IsNone() && !json.Raw().IsNone()) Convert::Refuse(json.Raw(), type.FullName());
  return value;
}

/// Puts what `json` gives for the storage's type at `place`. A new place holds a default value.
void MapInto(const LMJsonObject& json, const Storage& storage, void* place, bool isNew) {
  const TypeInfo& type = *storage.type;
  if (&storage == type.value && !ConverterFor(type)) {
    if (MapScalar(json, type, place)) return;
    if (type.kind == TypeKind::List) {
      auto* items = ItemsOf(json);
      if (!items && !json.Raw().IsNone()) Convert::Refuse(json.Raw(), type.FullName());
      type.container->resize(place, 0);
      if (items) MapItems(*items, type, *type.container, place);
      return;
    }
    bool isRecord = type.kind == TypeKind::Class || type.kind == TypeKind::Struct;
    auto* values = PointerIf<LMJsonDictionary>(json.Raw());
    if (isNew && isRecord && values && &type != &TypeOf<LMJsonObject>() && !HandlerFor(type)) {
      Value instance;
      instance.SetShared(type, std::shared_ptr<void>(std::shared_ptr<void>(), place));
      return MapMembers(json, *values, type, instance);
    }
  }
  Assign(storage, place, Taken(json, type));
}

void MapItem(const LMJsonObjectPtr& item, const TypeInfo& type, const Storage& storage, void* place) {
  if (&type == storage.type) MapInto(Required(item), storage, place, true);
  else Assign(storage, place, Taken(Required(item), type));
}

void MapItems(const LMJsonList& items, const TypeInfo& type, const ContainerInfo& container, void* list) {
  const TypeInfo& itemType = ItemTypeOf(type, 0, *container.element);
  container.resize(list, items.size());
  Reading reading;
  size_t count = 0;
  for (size_t i = 0; i < items.size(); ++i)
    count += reading.Try([&] { MapItem(items[i], itemType, *container.element, container.at(list, i)); });
  if (count > 0 || items.empty()) return;
  container.resize(list, 0);
  throw InvalidCastException(fmt::format("No item converts to {}.", itemType.FullName()));
}

Value MapList(const LMJsonObject& json, const TypeInfo& type) {
  auto* items = ItemsOf(json);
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
  const bool isByScalar = RoundTrip::CanBeKey(keyType) && keyType.kind != TypeKind::Text;
  const bool fits = type.container && RoundTrip::CanBeKey(keyType);
  const TypeInfo& made = fits         ? type
                         : isByScalar ? Types::DictionaryOf(keyType, element)
                                      : Types::DictionaryOf(element);
  const ContainerInfo& container = *made.container;
  const TypeInfo& itemType = ItemTypeOf(type, 1, *container.element);
  Value dictionary;
  dictionary.SetShared(made, container.make(0));
  Reading reading;
  for (const auto& [key, value] : *values) {
    const void* place = &key;
    Value scalar;
    if (isByScalar) {
      // The key may be a member that the enumeration has no more.
      if (!reading.Try([&] { scalar = LMJsonObject(key, json.Options()).To(keyType); })) continue;
      // Dictionaries of hot code keep their keys as values.
      place = container.key == keyType.value ? scalar.Instance() : &scalar;
    }
    void* item = container.add(dictionary.Instance(), place);
    if (!reading.Try([&] { MapItem(value, itemType, *container.element, item); }))
      container.remove(dictionary.Instance(), place);
  }
  return dictionary;
}

/// What a member is read as. Nobody can make an `ISet`, but the one that the class has put there tells its own type.
const TypeInfo& TypeOfMember(const RecordMember& member, const Value& instance) {
  const TypeInfo& declared = *member.storage->type;
  const Value value = declared.IsInterface() ? member.Get(instance) : Value();
  return value.IsNone() ? declared : *value.Type();
}

void MapMembers(const LMJsonObject& json, const LMJsonDictionary& values, const TypeInfo& type, const Value& instance) {
  auto record = Record::Of(type);
  // Most texts have the members in their own order.
  auto expected = values.begin();
  auto find = [&](const Text& key) -> const LMJsonObjectPtr* {
    if (expected != values.end() && expected->key == key) return &(expected++)->value;
    return values.Find(key);
  };
  Reading reading(&type);
  for (const RecordMember& member : record->members) {
    if (json.Options() && json.Options()->Ignores(member.name)) continue;
    const LMJsonObjectPtr* value = find(member.name);
    if (!value && member.property) value = find(member.lowerName);
    if (!value) continue;
    void* part = member.address ? instance.Type()->Cast(instance.Instance(), *member.declaringType) : nullptr;
    reading.member = member.name;
    reading.Try([&] {
      if (part) MapInto(Required(*value), *member.storage, member.address(part), false);
      else member.Set(instance, Taken(Required(*value), TypeOfMember(member, instance)));
    });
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

/// What a collection of hot code holds, as one property. Sets, queues and stacks have theirs among their public members,
/// and are written as objects with it, but a plain list will do.
const PropertyInfo* ContentsOf(const TypeInfo& type, bool isList) {
  const PropertyInfo* contents = type.native ? nullptr : type.FindProperty(kContents);
  return contents || type.native || !isList ? contents : type.FindProperty("Items");
}

/// A collection of hot code, or none when the JSON holds something else. What an empty one holds tells the types of its
/// items.
Value MapCollection(const LMJsonObject& json, const TypeInfo& type, const PropertyInfo& contents) {
  Value collection = Instantiate(type);
  const TypeInfo& declared = *contents.storage->type;
  const TypeInfo& plain = declared.kind == TypeKind::Object ? *contents.Get(collection).Type() : declared;
  const LMJsonObject* source = &json;
  // Older files have dictionaries as {"Items":{...}} and lists as {}, some with their "Capacity".
  bool isOlderList = false;
  if (auto* values = PointerIf<LMJsonDictionary>(json.Raw())) {
    const size_t count = values->Count() - values->Has("Capacity");
    const LMJsonObjectPtr* items = values->Find("Items");
    if (count == 1 && items && *items && (*items)->IsDictionary()) source = items->get();
    isOlderList = count == 0;
  }
  const Value items = source->To(plain);
  if (items.IsNone() && !isOlderList) return {};
  const Value other = contents.setter.Invoke(collection, {&items, 1});
  return other.IsNone() ? collection : other;
}

}  // namespace

Value LMJsonObject::To(const TypeInfo& type) const {
  if (auto* converter = ConverterFor(type)) return converter->Convert(type, _obj);
  if (type.kind == TypeKind::Text) return Convert::ToText(_obj);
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
    case TypeKind::Array:
    case TypeKind::List:
    case TypeKind::Sequence: return MapList(*this, type);
    case TypeKind::Dictionary: return MapDictionary(*this, type);
    default: break;
  }
  auto* values = PointerIf<LMJsonDictionary>(_obj);
  const bool isList = PointerIf<LMJsonList>(_obj);
  if (values || isList || _obj.Is<Text>()) {
    if (const PropertyInfo* contents = ContentsOf(type, isList)) return MapCollection(*this, type, *contents);
  }
  if (!values && !type.Accepts(*LMJsonSerializer::GetSerializeType(_obj))) return {};
  if (type.kind == TypeKind::Object) return Unwrap();
  return values ? MapRecord(*this, *values, type) : _obj;
}

Value LMJsonObject::ToOrNone(const TypeInfo& type) const {
  try {
    return To(type);
  } catch (...) {
    Console::Exception();
    return {};
  }
}

void LMJsonObject::ToSafely(const Storage& storage, void* result) const {
  try {
    // A pointer may be none. A struct can't, so there it is an error.
    const bool isInPlace = &storage == storage.type->value && storage.type->kind != TypeKind::Struct;
    if (isInPlace) MapInto(*this, storage, result, true);
    else storage.store(result, To(*storage.type));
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
