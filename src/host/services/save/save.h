#pragma once

#include <vector>

#include "engine/core/dictionary.h"
#include "engine/core/disposable.h"
#include "engine/core/value.h"
#include "engine/files/stream.h"
#include "engine/scene/routine.h"
#include "engine/tasks/task.h"

namespace Pivra {

/// Keeps values from one run to the next, in named *regions*. A region is a table of values by key with a file of its
/// own. It is read when it is first used and then stays in memory, and changes are written to the file automatically.
///
///     auto progress = Save::Provider()->GetRegion("painter");
///     int level = progress->IntValue()["level"];                   // 0 when there is none
///     progress->IntValue()["level"] = level + 1;
///     progress->TValue<std::shared_ptr<Palette>>()["palette"] = palette;
///     progress->TListValue<int>()["shown"] = std::vector{1, 2, 3};
///
/// Any thread may use regions. Two that change the same list or object in one have to take turns.
class Save {
  REFLECT()
 public:
  /// When a change is written to the file.
  enum class SavingPolicy {
    Cached,     ///< Changes are written every ten seconds, when the app is paused, and when a scene is loaded.
    Manual,     ///< Changes are written by `IRegionProvider::Save` and when the region is disposed.
    Immediate,  ///< Each change is written inside the call that makes it.
  };

  class IRegionProperty;
  template <class T>
  class Entry;
  template <class T>
  class RegionProperty;
  class StringProperty;
  class IntProperty;
  class FloatProperty;
  class BoolProperty;
  class BytesProperty;
  class IRegion;
  using IRegionPtr = std::shared_ptr<IRegion>;
  class IRegionCollection;
  class IRegionProvider;
  class IEncryptionProvider;

  // None while the module is missing.
  PROPERTY static std::shared_ptr<IRegionCollection> Regions();
  PROPERTY static std::shared_ptr<IRegionProvider> Provider();
  PROPERTY static std::shared_ptr<IEncryptionProvider> EncryptionProvider();

  static void SetInstance(std::shared_ptr<IRegionProvider> provider);
  static void SetInstance(std::shared_ptr<IEncryptionProvider> encryptionProvider);
};

/// Gives access to the values of a region, either as they are kept or as values of one type.
class Save::IRegionProperty : public std::enable_shared_from_this<IRegionProperty> {
  REFLECT()
 public:
  virtual ~IRegionProperty() = default;
  HIDDEN virtual Engine::Value Get(const Engine::Text& key) const = 0;  ///< The value of a key, or none.
  HIDDEN virtual void Set(const Engine::Text& key, const Engine::Value& value) = 0;
  Entry<Engine::Value> operator[](const Engine::Text& key);
};

/// The place of one value: reads as a `T` and can be assigned.
template <class T>
class Save::Entry {
 public:
  Entry(std::shared_ptr<IRegionProperty> property, Engine::Text key)
      : _property(std::move(property)), _key(std::move(key)) {}

  T Get() const {
    Engine::Value value = _property->Get(_key);
    return value.IsNone() ? T() : value.As<T>();
  }
  operator T() const { return Get(); }

  void operator=(const Entry& other) const { *this = other.Get(); }
  void operator=(T value) const { _property->Set(_key, value); }
  /// Lists and dictionaries may come without a pointer.
  template <class Container>
    requires std::is_same_v<T, std::shared_ptr<Container>>
  void operator=(Container value) const {
    _property->Set(_key, value);
  }

 private:
  std::shared_ptr<IRegionProperty> _property;
  Engine::Text _key;
};

inline Save::Entry<Engine::Value> Save::IRegionProperty::operator[](const Engine::Text& key) {
  return {shared_from_this(), key};
}

template <class T>
class Save::RegionProperty {
 public:
  explicit RegionProperty(std::shared_ptr<IRegionProperty> property) : _property(std::move(property)) {}
  Entry<T> operator[](const Engine::Text& key) const { return {_property, key}; }

 private:
  std::shared_ptr<IRegionProperty> _property;
};

// Hot code knows no templates of ours; it gets these by name.
#define SAVE_PROPERTY(Name, Type)                  \
  class Save::Name : public RegionProperty<Type> { \
    REFLECT()                                      \
   public:                                         \
    using RegionProperty<Type>::RegionProperty;    \
    using RegionProperty<Type>::operator[];        \
  };
SAVE_PROPERTY(StringProperty, Engine::Text)
SAVE_PROPERTY(IntProperty, int32_t)
SAVE_PROPERTY(FloatProperty, float)
SAVE_PROPERTY(BoolProperty, bool)
SAVE_PROPERTY(BytesProperty, Engine::Bytes)
#undef SAVE_PROPERTY

/// One region. An object that is set during a run is kept itself, not copied: it is returned when it is read, and its
/// later changes are saved, too. An object of a game's own class is kept until the game ends; the next one reads what was
/// saved of it. Reading a value as a type that it can't be converted to is an error. A missing value
/// gives zero, false or none. The region's own `Get` and `[]` give values in the form in which they are kept, as an
/// `LMJsonObject`.
class Save::IRegion : public IRegionProperty, public Engine::IDisposable {
  REFLECT()
 public:
  /// Whether the region's file is encrypted.
  PROPERTY virtual bool Encrypt() const = 0;
  virtual void SetEncrypt(bool value) = 0;

  PROPERTY StringProperty StringValue() { return StringProperty(TValue(Engine::TypeOf<Engine::Text>())); }
  PROPERTY IntProperty IntValue() { return IntProperty(TValue(Engine::TypeOf<int32_t>())); }
  PROPERTY FloatProperty FloatValue() { return FloatProperty(TValue(Engine::TypeOf<float>())); }
  PROPERTY BoolProperty BoolValue() { return BoolProperty(TValue(Engine::TypeOf<bool>())); }
  PROPERTY BytesProperty BytesValue() { return BytesProperty(TValue(Engine::TypeOf<Engine::Bytes>())); }
  // These three only tell what to use in their place.
  PROPERTY virtual std::shared_ptr<IRegionProperty> DictValue() = 0;
  PROPERTY virtual std::shared_ptr<IRegionProperty> ListValue() = 0;
  PROPERTY virtual std::shared_ptr<IRegionProperty> ObjectValue() = 0;

  PROPERTY virtual std::vector<Engine::Text> Keys() const = 0;
  virtual bool Has(const Engine::Text& key) const = 0;
  virtual void Delete(const Engine::Text& key) = 0;

  virtual std::shared_ptr<IRegionProperty> TValue(const Engine::TypeInfo& t) = 0;
  virtual std::shared_ptr<IRegionProperty> TListValue(const Engine::TypeInfo& t) = 0;
  virtual std::shared_ptr<IRegionProperty> TDictValue(const Engine::TypeInfo& t) = 0;
  template <class T>
  HIDDEN RegionProperty<T> TValue() {
    return RegionProperty<T>(TValue(Engine::TypeOf<T>()));
  }
  template <class T>
  HIDDEN auto TListValue() {
    return TValue<std::shared_ptr<std::vector<T>>>();
  }
  template <class T>
  HIDDEN auto TDictValue() {
    return TValue<std::shared_ptr<Engine::Dictionary<Engine::Text, T>>>();
  }
};

class Save::IRegionCollection {
  REFLECT()
 public:
  virtual ~IRegionCollection() = default;
  virtual IRegionPtr operator[](const Engine::Text& key) = 0;
  PROPERTY virtual std::vector<Engine::Text> RegionNames() const = 0;  ///< The names of all regions that have a file.
  virtual bool Has(const Engine::Text& regionName) const = 0;
};

class Save::IRegionProvider : public IRegionCollection {
  REFLECT(Shared)
 public:
  PROPERTY virtual Save::SavingPolicy SavingPolicy() const = 0;
  virtual void SetSavingPolicy(Save::SavingPolicy value) = 0;
  /// Reads the region in the background, so that it is there when it is needed.
  virtual Engine::Task<> WarmRegionAsync(const Engine::Text& regionName) = 0;
  virtual Engine::RoutinePtr WarmRegionCoroutine(const Engine::Text& regionName) = 0;
  virtual IRegionPtr GetRegion(const Engine::Text& regionName) = 0;
  // Only the files go. Opened regions keep what they have, and write it with their next change.
  virtual void DeleteRegion(const Engine::Text& regionName) = 0;
  virtual void DeleteAll() = 0;
  /// Writes every region that has changed, and returns when all is safe from a power cut.
  virtual Engine::Task<> Save(bool sync = false) = 0;
  /// Writes what the changed regions have now, but lets a worker wait for the disk.
  HIDDEN virtual void SaveInBackground() { Forget(Save()); }
  /// Replaces kept objects by what a file would give for them: those for which `isEnding` returns true, because the code
  /// of their class is about to end. Afterwards nobody could write them any more.
  HIDDEN virtual void Release(const Engine::Delegate<bool(const Engine::Value&)>&) {}
};

/// Encrypts the files of regions, and recognises encrypted ones.
class Save::IEncryptionProvider {
  REFLECT()
 public:
  virtual ~IEncryptionProvider() = default;
  virtual bool IsEncrypted(const Engine::StreamPtr& stream) = 0;
  // Both take the whole stream and close it.
  virtual void Encrypt(const Engine::StreamPtr& stream, const Engine::Text& data) = 0;
  virtual Engine::Text Decrypt(const Engine::StreamPtr& stream) = 0;
};

}  // namespace Pivra
