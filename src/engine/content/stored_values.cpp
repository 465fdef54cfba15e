/*
 * Turns JSON nodes into values of reflected types and reports what doesn't fit. `Fill` pairs keys
 * with stored fields and passes each value to `Read`, which picks a reader by type; structs,
 * containers and records come back to `Fill` or `Read` for their parts. When `Read` gives false,
 * the field or item is left alone and the loop goes on, so one mistake doesn't cost its
 * neighbours. References to engine objects go through `_resolve`, mistakes through `_report`.
 */
#include "engine/content/stored_values.h"

#include <algorithm>
#include <ranges>

#include <fmt/format.h>

#include "engine/content/hot_classes.h"
#include "engine/core/enum.h"
#include "engine/core/nullable.h"
#include "engine/core/stored_members.h"
#include "engine/core/types.h"
#include "engine/core/unicode.h"
#include "engine/math/color.h"
#include "engine/math/vector.h"

namespace Engine {
namespace {

using Node = StoredTree::Node;

// Gives true so that a reader can test and store in one expression.
template <class T>
bool Put(Value& into, const T& value) {
  into = value;
  return true;
}

// Takes whole numbers only, and only in the range of `T`: 300 for a `uint8_t` or -1 for a
// `uint32_t` gives false and leaves `into` as it was. Numbers above the `int64_t` range are
// accepted for `uint64_t` alone.
template <class T>
bool ReadInteger(const Node& node, Value& into) {
  int64_t number = 0;
  if (node.IsInt64()) number = node.GetInt64();
  else if (node.IsUint64() && std::is_same_v<T, uint64_t>) return Put(into, static_cast<T>(node.GetUint64()));
  else return false;
  if (!std::in_range<T>(number)) return false;
  into = static_cast<T>(number);
  return true;
}

bool ReadScalar(const Node& node, const TypeInfo& type, Value& into) {
  switch (type.kind) {
    case TypeKind::Bool: return node.IsBool() && Put(into, node.GetBool());
    case TypeKind::Int8: return ReadInteger<int8_t>(node, into);
    case TypeKind::UInt8: return ReadInteger<uint8_t>(node, into);
    case TypeKind::Int16: return ReadInteger<int16_t>(node, into);
    case TypeKind::UInt16: return ReadInteger<uint16_t>(node, into);
    case TypeKind::Int32: return ReadInteger<int32_t>(node, into);
    case TypeKind::UInt32: return ReadInteger<uint32_t>(node, into);
    case TypeKind::Int64: return ReadInteger<int64_t>(node, into);
    case TypeKind::UInt64: return ReadInteger<uint64_t>(node, into);
    case TypeKind::Float: return node.IsNumber() && Put(into, static_cast<float>(node.GetDouble()));
    case TypeKind::Double: return node.IsNumber() && Put(into, node.GetDouble());
    case TypeKind::Char: {
      // A char is one UTF-16 unit, so a character that needs a surrogate pair has size 2 and is
      // refused, like an empty text.
      const std::u16string letters = node.IsString() ? Unicode::ToUtf16(StoredTree::TextOf(node)) : std::u16string();
      return letters.size() == 1 && Put(into, letters[0]);
    }
    case TypeKind::Text:
      if (node.IsNull()) into = Value();
      else if (node.IsString()) into = Text(StoredTree::TextOf(node));
      else return false;
      return true;
    default: return false;
  }
}

// A name must be one that `ParseMember` knows. A number is taken without a check here that a
// member has it.
bool ReadEnum(const Node& node, const TypeInfo& type, Value& into) {
  std::optional<int64_t> number;
  if (node.IsInt64()) number = node.GetInt64();
  else if (node.IsString()) number = type.ParseMember(StoredTree::TextOf(node));
  if (!number) return false;
  return Put(into, Enum(type, *number).Member());
}

/// For fields of type *object*: what the JSON itself says.
bool ReadAnything(const Node& node, Value& into) {
  // Goes from narrow to wide, because `IsNumber` is true for integers as well: 5 becomes an int,
  // 5000000000 an `int64_t` and 2.5 a float. Lists and objects are refused.
  if (node.IsNull()) into = Value();
  else if (node.IsBool()) into = node.GetBool();
  else if (node.IsInt()) into = node.GetInt();
  else if (node.IsInt64()) into = node.GetInt64();
  else if (node.IsNumber()) into = static_cast<float>(node.GetDouble());
  else if (node.IsString()) into = Text(StoredTree::TextOf(node));
  else return false;
  return true;
}

// An exact name wins over a property name, even one declared nearer. The result points into
// `members`, so it is valid only as long as they are.
const StoredMember* FindMember(std::span<const StoredMember> members, std::string_view key) {
  const auto nearestFirst = std::views::reverse(members);  // the nearest declaration comes last
  auto found = std::ranges::find(nearestFirst, key, &StoredMember::Name);
  if (found == nearestFirst.end()) {
    found = std::ranges::find_if(nearestFirst, [key](const StoredMember& member) {
      const std::string_view property = PropertyNameOf(member.Name());
      return property != member.Name() && IsSameProperty(property, key);
    });
  }
  return found == nearestFirst.end() ? nullptr : &*found;
}

}  // namespace

// The name as written goes first, so the engine's prefix is only tried when neither table has it:
// "SpriteRenderer" then becomes "Engine.SpriteRenderer".
const TypeInfo* StoredValues::FindType(std::string_view name) {
  if (const TypeInfo* type = Types::Find(name)) return type;
  if (const TypeInfo* type = HotClasses::Find(name)) return type;
  return Types::Find(fmt::format("Engine.{}", name));
}

// Gives false in every case, so that callers can write `|| Fail(...)`.
bool StoredValues::Fail(const Place& place, const Node& node, const TypeInfo& type) const {
  // Indexed by the parser's type numbers, null to array. Strings and numbers come after these and
  // are handled before the lookup.
  static constexpr const char* kKinds[] = {"nothing", "false", "true", "an object", "a list"};
  std::string mistake = node.IsString()   ? fmt::format("\"{}\"", StoredTree::TextOf(node))
                        : node.IsNumber() ? fmt::format("{}", node.GetDouble())
                                          : kKinds[node.GetType()];
  mistake = fmt::format("{}: {} is no {}.", place.field, mistake, type.FullName());
  if (type.IsEnum()) {
    const auto names = type.members | std::views::transform(&EnumMember::name);
    mistake += fmt::format(" It can be {}.", fmt::join(names, ", "));
  }
  _report(place.line, mistake, nullptr);
  return false;
}

// The node must be an object. Keys are applied in file order, so when one is repeated, the last
// value that fits stays.
void StoredValues::Fill(const Node& node, const TypeInfo& type, const Value* target,
                        std::initializer_list<std::string_view> skipped) const {
  const auto members = StoredMembersOf(type);
  for (const auto& entry : node.GetObject()) {
    const std::string_view key = StoredTree::TextOf(entry.name);
    if (std::ranges::find(skipped, key) != skipped.end()) continue;
    const StoredMember* member = FindMember(members, key);
    if (!member) {
      _report(_tree.LineOf(entry), fmt::format("{} has no field {}.", type.FullName(), key), nullptr);
      continue;
    }
    const TypeInfo& wanted = *member->storage->type;
    // A struct starts from the field's present value, so `{"x": 1}` for a vector leaves its other
    // fields alone.
    Value value = target && wanted.kind == TypeKind::Struct ? member->Get(*target) : Value();
    // `Read` stands before the test of `target`, since a mere check has no target but still needs
    // the reports.
    if (Read(entry.value, wanted, {_tree.LineOf(entry), key}, value) && target) member->Set(*target, value);
  }
}

// Struct, enum and scalar readers just give false, and `Fail` reports it here. `ReadContainer` and
// `ReadRecord` report for themselves, so adding `Fail` to them would report a mistake twice.
bool StoredValues::Read(const Node& node, const TypeInfo& type, const Place& place, Value& into) const {
  if (const TypeInfo* held = HeldByNullable(type)) {
    return node.IsNull() ? Put(into, Value()) : Read(node, *held, place, into);
  }
  if (type.IsEnum()) return ReadEnum(node, type, into) || Fail(place, node, type);
  if (type.kind == TypeKind::Object) return ReadAnything(node, into) || Fail(place, node, type);
  if (type.kind == TypeKind::Struct) return ReadStruct(node, type, place, into) || Fail(place, node, type);
  if (type.container) return ReadContainer(node, type, place, into);
  if (type.kind != TypeKind::Class && type.kind != TypeKind::Interface) {
    return ReadScalar(node, type, into) || Fail(place, node, type);
  }
  if (node.IsNull()) return Put(into, Value());
  const bool isObject = TypeOf<Object>().Accepts(type) || type.kind == TypeKind::Interface;
  if (!isObject) return ReadRecord(node, type, place, into);
  if (!node.IsString()) return Fail(place, node, type);
  // Whatever `_resolve` gives is taken as the value; a reference that leads nowhere is for the
  // callback to report.
  into = _resolve(StoredTree::TextOf(node), type, place.line);
  return true;
}

bool StoredValues::ReadStruct(const Node& node, const TypeInfo& type, const Place& place, Value& into) const {
  if (&type == &TypeOf<Color>() && node.IsString()) {
    Color color;
    if (!Color::TryParseHtml(StoredTree::TextOf(node), color)) return false;
    into = color;
    return true;
  }
  // Three numbers are angles. A list of another length goes on to the reading by fields below.
  if (&type == &TypeOf<Quaternion>() && node.IsArray() && node.Size() == 3) {
    Value angles;
    if (!Read(node, TypeOf<Vector3>(), place, angles)) return false;
    into = Quaternion::Euler(angles.As<Vector3>());
    return true;
  }
  // Keeps a struct that the caller passed in, and makes a new one only when there is none of this
  // type.
  if (into.Type() != &type) into = type.Create();
  if (node.IsObject()) return Fill(node, type, &into), true;
  const auto members = StoredMembersOf(type);
  // A shorter list is allowed and sets just the first fields; a longer one has no place for its
  // rest.
  if (!node.IsArray() || node.Size() > members.size()) return false;
  for (rapidjson::SizeType i = 0; i < node.Size(); ++i) {
    Value part;
    // Giving false would make `Read` report the whole struct as well. Parts before the bad one
    // stay set, later ones keep their values.
    if (!Read(node[i], *members[i].storage->type, place, part)) return true;  // it has been reported
    members[i].Set(into, part);
  }
  // Without a fourth number the colour becomes opaque, even if the value it started from had
  // another alpha.
  if (&type == &TypeOf<Color>() && node.Size() == 3)
    into = [&] {
      auto opaque = into.As<Color>();
      opaque.a = 1;
      return opaque;
    }();
  return true;
}

bool StoredValues::ReadContainer(const Node& node, const TypeInfo& type, const Place& place, Value& into) const {
  const ContainerInfo& container = *type.container;
  if (node.IsNull()) return Put(into, Value());
  if (container.key ? !node.IsObject() : !node.IsArray()) return Fail(place, node, type);
  // A list gets its full size at once and is filled by index, while a dictionary starts empty and
  // grows by key.
  std::shared_ptr<void> made = container.make(container.key ? 0 : node.Size());
  auto put = [&](const Node& item, int32_t line, void* slot) {
    Value value;
    const Place own{line ? line : place.line, place.field};
    if (Read(item, *container.element->type, own, value)) container.element->store(slot, value);
  };
  if (container.key) {
    if (container.key->type->kind != TypeKind::Text) return Fail(place, node, type);
    for (const auto& entry : node.GetObject()) {
      const Text key = StoredTree::TextOf(entry.name);
      put(entry.value, _tree.LineOf(entry), container.add(made.get(), &key));
    }
  } else {
    for (rapidjson::SizeType i = 0; i < node.Size(); ++i) {
      put(node[i], _tree.LineOf(node[i]), container.at(made.get(), i));
    }
  }
  // Hands the container over even if items failed, as those have been reported one by one.
  into.SetShared(type, std::move(made));
  return true;
}

bool StoredValues::ReadRecord(const Node& node, const TypeInfo& type, const Place& place, Value& into) const {
  if (!node.IsObject()) return Fail(place, node, type);
  const TypeInfo* made = &type;
  const bool hasField = FindMember(StoredMembersOf(type), "type");  // which is no class then
  // The key names a class only if the declared type has no such field itself; otherwise it is
  // ordinary data. Without a text under it, the declared type is made.
  if (auto named = node.FindMember("type"); !hasField && named != node.MemberEnd() && named->value.IsString()) {
    const std::string_view name = StoredTree::TextOf(named->value);
    made = FindType(name);
    if (!made || !type.Accepts(*made)) {
      const int32_t line = _tree.LineOf(*named);
      // Only an unknown class passes its name as the third argument, which is how the receiver
      // tells it from a class that exists but doesn't fit here.
      if (made) _report(line, fmt::format("{} is no {}.", name, type.FullName()), nullptr);
      else _report(line, fmt::format("There is no {} \"{}\".", type.Name(), name), name);
      return false;
    }
  }
  if (!made->HasPublicDefaultConstructor()) return Fail(place, node, type);
  into = made->Create();
  // The class name has to be skipped, or `Fill` would report it as an unknown field. Mistakes in
  // single fields don't discard the record.
  Fill(node, *made, &into, {hasField ? "" : "type"});
  return true;
}

}  // namespace Engine
