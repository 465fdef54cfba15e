#pragma once

#include <concepts>
#include <memory>
#include <typeinfo>

#include "engine/core/exception.h"

namespace Engine {

class Object;
template <class T>
class Ref;

/// What all references to one engine object share. `object` is null from the moment of its destruction.
struct ObjectHandle {
  explicit ObjectHandle(Object* owner);
  Object* object;
  const int32_t id;
};

/// Base of everything that the engine owns and may destroy under its users: scene objects, components, textures. A
/// `shared_ptr`, such as one to an interface that a component implements, keeps the memory, but doesn't keep the object
/// from being destroyed.
class Object : public std::enable_shared_from_this<Object> {
  REFLECT()
 public:
  Object() : _handle(std::make_shared<ObjectHandle>(this)) {}
  Object(const Object&) = delete;
  Object& operator=(const Object&) = delete;
  virtual ~Object() { _handle->object = nullptr; }

  PROPERTY bool IsDestroyed() const { return !_handle->object; }

  PROPERTY virtual Text Name() const { return _name; }
  MARK(SparesHost) virtual void SetName(Text name) { _name = std::move(name); }
  PROPERTY int32_t InstanceId() const { return _handle->id; }  ///< A number that no other object has during this run.
  /// How tools treat this object. With `kHideAndDontSave` a root object also outlives its scene.
  PROPERTY int32_t hideFlags = 0;
  static constexpr int32_t kHideAndDontSave = 61;

  virtual Text ToString() const;  ///< The object's name and class: "Lamp (Engine.Texture)".

  // For C#, which gets null here for a destroyed object: `a == b`, `a != b` and `if (a)`.
  MARK(Operator(==)) static bool AreSame(const Object* a, const Object* b) { return a == b; }
  MARK(Operator(!=)) static bool Differ(const Object* a, const Object* b) { return a != b; }
  MARK(Operator(implicit)) static bool Exists(const Object* object) { return object; }

 protected:
  /// Makes every `Ref` read as none at once; the memory may live on for a while.
  HIDDEN void Expire() { _handle->object = nullptr; }
  /// Expires the object and all that belongs to it. With `now` the last callbacks run inside this call, otherwise at
  /// the end of the frame.
  HIDDEN virtual void End([[maybe_unused]] bool now) { Expire(); }

 private:
  friend void Destroy(Ref<Object> object, float seconds);
  friend void DestroyNow(Ref<Object> object);
  template <class>
  friend class Ref;
  std::shared_ptr<ObjectHandle> _handle;
  MARK(Stored) Text _name = "";
};

namespace Detail {
[[noreturn, gnu::cold]] void ThrowNoObject(bool wasThere);
/// When `object` stands in for one of hot code that implements the interface `wanted`, the object that C++ calls for
/// it; otherwise null.
void* FindImplemented(Object& object, const std::type_info& wanted);
}  // namespace Detail

/// A reference to an engine object. Reads as none once the object is destroyed, and throws when used then; it may be
/// kept and tested for ever.
///
///     Ref<SceneObject> target = ...;
///     if (target) target->SetActive(false);
template <class T>
class Ref {
 public:
  Ref() noexcept = default;
  Ref(std::nullptr_t) noexcept {}
  Ref(T* object) : _handle(object ? static_cast<const Object*>(object)->_handle : nullptr), _object(object) {}
  template <class U>
    requires std::convertible_to<U*, T*>
  Ref(const Ref<U>& other) : _handle(other._handle), _object(other._object) {}

  T* Get() const noexcept { return _handle && _handle->object ? _object : nullptr; }
  explicit operator bool() const noexcept { return Get() != nullptr; }
  T* operator->() const {
    if (T* object = Get()) return object;
    Detail::ThrowNoObject(_handle != nullptr);
  }
  T& operator*() const { return *operator->(); }

  /// The same object seen as another class or interface, or none. Unlike `dynamic_cast`, it also finds the interfaces that
  /// hot code implements.
  template <class U>
  Ref<U> As() const {
    Ref<U> seen;
    Object* whole = _handle ? _handle->object : nullptr;
    auto* object = dynamic_cast<U*>(whole);
    if constexpr (!std::is_base_of_v<Object, U>) {
      if (whole && !object) object = static_cast<U*>(Detail::FindImplemented(*whole, typeid(U)));
    }
    if (object) {
      seen._handle = _handle;
      seen._object = object;
    }
    return seen;
  }

  const std::shared_ptr<ObjectHandle>& Handle() const noexcept { return _handle; }

  friend bool operator==(const Ref& a, const Ref& b) noexcept { return a.Get() == b.Get(); }
  friend bool operator==(const Ref& a, std::nullptr_t) noexcept { return !a.Get(); }

 private:
  template <class>
  friend class Ref;
  std::shared_ptr<ObjectHandle> _handle;
  T* _object = nullptr;
};

}  // namespace Engine
