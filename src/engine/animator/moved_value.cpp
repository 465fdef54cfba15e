/*
 * Finds a value that a clip can move, by component and property name, and reads or writes it as a
 * row of floats. `MovedValue::Find` picks one of three kinds: the object's active flag, the
 * position, rotation or scale of a transform, or a reflected member made of numbers. Each fills
 * `parts` with one name per float, and `Read` and `Write` use the same order. For reflected
 * members, `Gather` flattens the type into numbers once, and `Visit` then finds the memory at each
 * access.
 */
#include <algorithm>
#include <charconv>
#include <cmath>
#include <limits>
#include <tuple>

#include "engine/animator/pose.h"
#include "engine/core/original_of.h"
#include "engine/core/stored_members.h"

namespace Engine {
namespace {

/// Code says `LocalPosition`, `_fuel` and `color`, and files may begin all of them with a small letter.
bool IsNamed(std::string_view member, std::string_view name) { return IsSameProperty(PropertyNameOf(member), name); }

/// With a type of the engine's own, its namespace may be left out.
bool IsClass(const TypeInfo& type, std::string_view name) {
  // "Transform" and "Engine.Transform" both match the engine's class. The base classes are tried
  // too, so a name also finds components derived from it.
  const std::string_view full = type.FullName();
  constexpr std::string_view kOurs = "Engine.";
  if (full == name || (full.starts_with(kOurs) && full.substr(kOurs.size()) == name)) return true;
  return type.Base() && IsClass(*type.Base(), name);
}

/// The four that nearly all clips are made of.
class PlaceValue : public MovedValue {
 public:
  // The order must match `kNames`, which `Find` indexes with these values.
  enum Kind { Position, Rotation, Angles, Scale };
  static constexpr std::string_view kNames[] = {"localPosition", "localRotation", "localEulerAngles", "localScale"};

  PlaceValue(Ref<Transform> transform, Kind kind) : _transform(std::move(transform)), _kind(kind) {
    parts = {"x", "y", "z"};
    if (kind == Rotation) parts.emplace_back("w");
    // `isRotation` is for the quaternion only, while `isWhole` covers the angles as well.
    isRotation = kind == Rotation;
    isWhole = kind == Rotation || kind == Angles;
  }

  // Fills as many floats as there are `parts`, four for a quaternion and three otherwise. Returns
  // false and leaves them alone once the transform is gone.
  bool Read(float* into) const override {
    if (!_transform) return false;
    if (_kind == Rotation) {
      const Quaternion rotation = _transform->LocalRotation();
      std::tie(into[0], into[1], into[2], into[3]) = std::tie(rotation.x, rotation.y, rotation.z, rotation.w);
      return true;
    }
    const Vector3 vector = _kind == Position ? _transform->LocalPosition()
                           : _kind == Angles ? _transform->LocalEulerAngles()
                                             : _transform->LocalScale();
    std::tie(into[0], into[1], into[2]) = std::tie(vector.x, vector.y, vector.z);
    return true;
  }

  void Write(const float* from) const override {
    switch (_kind) {
      case Position: return _transform->SetLocalPosition({from[0], from[1], from[2]});
      // Quaternions blended number by number needn't have length 1, so the result is normalised
      // before it is set.
      case Rotation: return _transform->SetLocalRotation(Quaternion{from[0], from[1], from[2], from[3]}.Normalized());
      case Angles: return _transform->SetLocalEulerAngles({from[0], from[1], from[2]});
      case Scale: return _transform->SetLocalScale({from[0], from[1], from[2]});
    }
  }

 private:
  Ref<Transform> _transform;
  Kind _kind;
};

// The object's own flag as one float with an empty part name. When blended, it is active only
// above 0.5, so exactly half means inactive.
class ActiveValue : public MovedValue {
 public:
  explicit ActiveValue(Ref<SceneObject> object) : _object(std::move(object)) { parts = {""}; }
  bool Read(float* into) const override {
    if (_object) *into = _object->ActiveSelf() ? 1 : 0;
    return static_cast<bool>(_object);
  }
  void Write(const float* from) const override { _object->SetActive(*from > 0.5f); }

 private:
  Ref<SceneObject> _object;
};

template <class T>
void PutAs(void* slot, float number) {
  // Works in `double` because a float can't hold the largest `int32_t`: it would round up to
  // 2147483648, and the cast would overflow.
  const double least = std::numeric_limits<T>::lowest(), most = std::numeric_limits<T>::max();
  // Rounds to the nearest whole number and takes 0 for what is not a number. For a `uint8_t`, 300
  // ends as 255 and -3 as 0.
  const double whole = std::isnan(number) ? 0 : std::rint(static_cast<double>(number));
  *static_cast<T*>(slot) = static_cast<T>(std::clamp(whole, least, most));
}

/// A number as the table knows it, in memory.
struct Number {
  std::vector<const FieldInfo*> way;  // to it, through structs
  TypeKind kind;

  // Follows the fields from the outer value inwards, each address being the start for the next. An
  // empty way is the value itself.
  void* In(void* slot) const {
    for (const FieldInfo* field : way) slot = field->address(slot);
    return slot;
  }
  // Whole numbers beyond 16777216 may lose their last digits as floats. The default case is
  // `Float`, as `Gather` lets only these five kinds in.
  float Get(void* slot) const {
    slot = In(slot);
    switch (kind) {
      case TypeKind::Bool: return *static_cast<bool*>(slot) ? 1 : 0;
      case TypeKind::UInt8: return *static_cast<uint8_t*>(slot);
      case TypeKind::Int32: return static_cast<float>(*static_cast<int32_t*>(slot));
      case TypeKind::Double: return static_cast<float>(*static_cast<double*>(slot));
      default: return *static_cast<float*>(slot);
    }
  }
  void Set(void* slot, float number) const {
    slot = In(slot);
    switch (kind) {
      case TypeKind::Bool: *static_cast<bool*>(slot) = number > 0.5f; break;
      case TypeKind::UInt8: PutAs<uint8_t>(slot, number); break;
      case TypeKind::Int32: PutAs<int32_t>(slot, number); break;
      case TypeKind::Double: *static_cast<double*>(slot) = number; break;
      default: *static_cast<float*>(slot) = number;
    }
  }
};

/// Any field or property of a component that is made of numbers.
class MemberValue : public MovedValue {
 public:
  /// `item` chooses one of a list.
  MemberValue(Ref<Component> component, const MemberInfo& member, const Storage& storage, void* (*address)(void*),
              bool isProperty, std::string_view item)
      : _component(std::move(component)), _member(member), _address(address), _isProperty(isProperty) {
    // `Visit` lengthens a list to reach its item, so without a limit a huge index in a file would
    // claim as much memory.
    constexpr size_t kMostItems = 1024;
    const TypeInfo* type = storage.type;
    // Items are reached in place, which takes an address. Other members ignore `item` and offer
    // all their numbers.
    if (type->container && type->container->resize && _address && !storage.isPointer) {
      const auto [end, error] = std::from_chars(item.data(), item.data() + item.size(), _item);
      // The text must be a whole number to its end: "3" passes, "3x", "-1" and no text don't.
      // Returning early leaves `parts` empty, by which `FindMember` knows that this member is of
      // no use.
      if (error != std::errc() || end != item.data() + item.size() || _item >= kMostItems) return;
      _list = type->container;
      if (type->kind == TypeKind::Array) _array = &storage;
      type = _list->element->type;
    }
    std::vector<const FieldInfo*> way;
    Gather(*type, way, "");
  }

  bool Read(float* into) const override {
    return Visit(false, [&](void* slot) {
      for (const Number& number : _numbers) *into++ = number.Get(slot);
    });
  }
  void Write(const float* from) const override {
    Visit(true, [&](void* slot) {
      for (const Number& number : _numbers) number.Set(slot, *from++);
    });
  }

 private:
  // Collects the numbers in a type, going into structs. `_numbers` and `parts` grow together, so
  // an index means the same in both. Nested names are joined with dots, as in "min.x".
  void Gather(const TypeInfo& type, std::vector<const FieldInfo*>& way, const std::string& name) {
    // An enum is moved as the number that it is stored as.
    const TypeInfo& plain = type.IsEnum() ? *type.underlying : type;
    switch (plain.kind) {
      case TypeKind::Float:
      case TypeKind::Double:
      case TypeKind::Int32:
      case TypeKind::UInt8:
      case TypeKind::Bool:
        _numbers.push_back({way, plain.kind});
        parts.push_back(name);
        break;
      case TypeKind::Struct:
        for (const FieldInfo& field : type.fields) {
          if (field.isStatic || !field.address) continue;
          way.push_back(&field);
          Gather(*field.storage->type, way, (name.empty() ? "" : name + ".") + std::string(field.name));
          // `way` is shared by the whole recursion, so each field is taken off before the next one
          // is tried. `_numbers` keeps a copy.
          way.pop_back();
        }
        break;
      // Other kinds add nothing, so a struct with a text in it still offers its numbers.
      default: break;
    }
  }

  // Gives `use` the address of the value, or returns false without calling it when the component,
  // the value or the array's item isn't there.
  template <class Use>
  bool Visit(bool isWriting, const Use& use) const {
    if (!_component) return false;
    const Value owner = OriginalOf(_component);
    if (_address) {
      // The address function expects the class that declares the member, which may be a base
      // class, so the instance is cast to it first.
      void* slot = _address(owner.Type()->Cast(owner.Instance(), *_member.declaringType));
      if (!_list) {
        use(slot);
      } else if (!_array) {
        // A list is made long enough for its item, when reading as well.
        if (_list->count(slot) <= _item) _list->resize(slot, _item + 1);
        use(_list->at(slot, _item));
      } else {
        Value array;
        _array->load(slot, array);
        // An array can't grow here, so a missing or too short one is simply not moved.
        if (!array || _list->count(array.Instance()) <= _item) return false;
        use(_list->at(array.Instance(), _item));
        if (isWriting) static_cast<ArrayBody*>(array.Instance())->NoteChange();
      }
      return true;
    }
    // The setter gets all of it.
    Value value = _isProperty ? static_cast<const PropertyInfo&>(_member).Get(owner)
                              : static_cast<const FieldInfo&>(_member).Get(owner);
    if (value.IsNone()) return false;
    use(value.Instance());
    if (!isWriting) return true;
    if (_isProperty) static_cast<const PropertyInfo&>(_member).Set(owner, value);
    else static_cast<const FieldInfo&>(_member).Set(owner, value);
    return true;
  }

  Ref<Component> _component;
  // This reference and the pointers below lead into the type's reflection data, which must outlive
  // this object.
  const MemberInfo& _member;
  void* (*_address)(void*);
  bool _isProperty;
  const ContainerInfo* _list = nullptr;
  const Storage* _array = nullptr;  ///< Set for arrays, which keep their length and have their items elsewhere.
  size_t _item = 0;
  std::vector<Number> _numbers;
};

// Looks through the properties first, then the fields. Only instance members that are public or
// marked as stored count, and they must be writable.
std::unique_ptr<MovedValue> FindMember(const Ref<Component>& component, const TypeInfo& type, std::string_view name,
                                       std::string_view part) {
  std::unique_ptr<MovedValue> found;
  for (const PropertyInfo* property : type.AllProperties()) {
    const bool isOpen = property->isPublic || property->HasMark("Stored");
    if (!isOpen || property->isStatic || !(property->address || property->setter)) continue;
    if (!IsNamed(property->name, name)) continue;
    found = std::make_unique<MemberValue>(component, *property, *property->storage, property->address, true, part);
    // A match without usable numbers doesn't end the search, since a later member may fit the same
    // name.
    if (!found->parts.empty()) return found;
  }
  for (const FieldInfo* field : type.AllFields()) {
    if (!(field->isPublic || field->HasMark("Stored")) || field->isStatic || field->isReadOnly) continue;
    if (!IsNamed(field->name, name)) continue;
    found = std::make_unique<MemberValue>(component, *field, *field->storage, field->address, false, part);
    if (!found->parts.empty()) return found;
  }
  return nullptr;
}

}  // namespace

std::unique_ptr<MovedValue> MovedValue::Find(const Ref<SceneObject>& object, std::string_view component,
                                             std::string_view property) {
  // Without a component the property belongs to the object itself, and "active" is the only one.
  if (component.empty()) return IsNamed("active", property) ? std::make_unique<ActiveValue>(object) : nullptr;
  // Splits at the first dot: "color.r" gives "color" and "r". Without a dot `dot` is the size, and
  // the inner `min` keeps `substr` from starting past the end, so `part` is empty.
  const size_t dot = std::min(property.find('.'), property.size());
  const std::string_view name = property.substr(0, dot), part = property.substr(std::min(dot + 1, property.size()));
  // The first component of a fitting class that has the property wins, so one without it doesn't
  // hide a later one.
  for (const Ref<Component>& each : object->GetComponents<Component>()) {
    const TypeInfo& type = ClassOf(*each);
    if (!IsClass(type, component)) continue;
    // The four place values skip reflection. Other members of a transform are left to
    // `FindMember`.
    if (const auto transform = each.As<Transform>()) {
      for (const auto kind : {PlaceValue::Position, PlaceValue::Rotation, PlaceValue::Angles, PlaceValue::Scale}) {
        if (IsNamed(PlaceValue::kNames[kind], name)) return std::make_unique<PlaceValue>(transform, kind);
      }
    }
    if (auto found = FindMember(each, type, name, part)) return found;
  }
  return nullptr;
}

}  // namespace Engine
