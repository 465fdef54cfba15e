#pragma once

#include <vector>

#include "engine/core/dictionary.h"
#include "engine/core/value.h"
#include "host/base/json/lm_json_options.h"

namespace Lumora::Corla {

class LMJsonObject;
using LMJsonObjectPtr = std::shared_ptr<LMJsonObject>;
}  // namespace Lumora::Corla

/// Lets the lists of a text lie in its arena, like all that they hold, and still be plain vectors for the type table.
template <>
struct std::allocator<Lumora::Corla::LMJsonObjectPtr> : Engine::ArenaOrHeapAllocator<Lumora::Corla::LMJsonObjectPtr> {
  using propagate_on_container_move_assignment = std::true_type;
  using is_always_equal = std::true_type;
  allocator() = default;
  template <class T>
  allocator(const allocator<T>&) {}
};

namespace Lumora::Corla {

using LMJsonList = std::vector<LMJsonObjectPtr>;
using LMJsonDictionary = Engine::Dictionary<Engine::Text, LMJsonObjectPtr>;

/// One value of a JSON tree: a dictionary, a list, a text, a 64-bit integer, a double, a bool, or none. An object can
/// also hold any other value, which is then written with its members.
///
///     LMJsonObjectPtr entry = LMJson::Deserialize(text);
///     int version = entry->AsDictionary()->Get("version")->AsInt();
///     auto catalog = entry->To<std::shared_ptr<Catalog>>();
///
/// `AsDictionary` and `AsList` give the tree's own containers, so changing these changes the tree.
class LMJsonObject {
  REFLECT()
 public:
  /// Holds the value. For another `LMJsonObject` it holds that one's value.
  explicit LMJsonObject(Engine::Value&& obj, const LMJsonOptionsPtr& options = nullptr)
      : _obj(std::move(obj)), _options(options) {
    if (_obj.Type() == &Engine::TypeOf<LMJsonObject>()) Flatten();
  }
  explicit LMJsonObject(const Engine::Value& obj, const LMJsonOptionsPtr& options = nullptr)
      : LMJsonObject(Engine::Value(obj), options) {}
  /// Lets `fill(Value&)` make the value, no wrapper, in its place: reading back at once what was just written stalls.
  template <class Fill>
  LMJsonObject(const LMJsonOptionsPtr& options, Fill&& fill) : _options(options) {
    fill(_obj);
  }

  PROPERTY const Engine::Value& Raw() const { return _obj; }
  PROPERTY bool IsList() const;  ///< Whether the value is a list or a dictionary.
  PROPERTY bool IsDictionary() const;

  /// The list, or none when the value isn't a list that the reader has made. `AsDictionary` does the same for
  /// dictionaries.
  std::shared_ptr<LMJsonList> AsList() const;
  Engine::Array<LMJsonObjectPtr> AsArray() const;
  std::shared_ptr<LMJsonDictionary> AsDictionary() const;

  // These convert, and throw when the value doesn't allow it. None gives the type's zero.
  bool AsBool() const;
  int32_t AsInt() const;
  float AsFloat() const;
  Engine::Text AsString() const;

  /// The same tree as plain dictionaries, lists and values, without `LMJsonObject` around them.
  Engine::Value Unwrap() const;
  /// Sets the options of this value and of all values in it.
  MARK(Method) void SetOptions(LMJsonOptionsPtr options);
  PROPERTY const LMJsonOptionsPtr& Options() const { return _options; }
  Engine::Text ToString() const;  ///< The value as JSON.

  /// Called by `To<T>()` in C#. When the value can't be converted, the error is logged and the result is none, or zero
  /// for a value type.
  MARK(Generic(To)) Engine::Value ToOrNone(const Engine::TypeInfo& type) const;
  /// Converts the value to a type; a class is filled member by member. Throws when that isn't possible.
  Engine::Value To(const Engine::TypeInfo& type) const;
  /// Converts the value to a `T`. When that isn't possible, the error is logged and the result is `T()`.
  template <class T>
  T To() const {
    T result{};
    ToSafely(Engine::StorageOf<T>(), &result);
    return result;
  }

  // Every element by `To`. Null when this is no list; the arrays and dictionaries throw then.
  std::shared_ptr<std::vector<Engine::Value>> AsList(const Engine::TypeInfo& type) const;
  Engine::Array<Engine::Value> AsArray(const Engine::TypeInfo& type) const;
  std::shared_ptr<Engine::Dictionary<Engine::Text, Engine::Value>> AsDictionary(const Engine::TypeInfo& type) const;
  /// The list as an array of exactly this element type.
  Engine::Value AsArrayBetter(const Engine::TypeInfo& type) const;
  Engine::Value AsDictionaryBetter(const Engine::TypeInfo& type) const;

  template <class T>
  std::shared_ptr<std::vector<T>> AsList() const {
    auto items = AsList();
    if (!items) return nullptr;
    auto list = std::make_shared<std::vector<T>>();
    list->reserve(items->size());
    for (const LMJsonObjectPtr& item : *items) list->push_back(ItemTo<T>(item));
    return list;
  }
  template <class T>
  Engine::Array<T> AsArray() const {
    return Engine::Array<T>(RequireList() | std::views::transform(&ItemTo<T>));
  }
  template <class T>
  std::shared_ptr<Engine::Dictionary<Engine::Text, T>> AsDictionary() const {
    auto dictionary = std::make_shared<Engine::Dictionary<Engine::Text, T>>();
    for (const auto& [key, value] : RequireDictionary()) dictionary->Set(key, ItemTo<T>(value));
    return dictionary;
  }

 private:
  template <class T>
  static T ItemTo(const LMJsonObjectPtr& item) {
    if (!item) throw Engine::NullReferenceException();
    return item->To<T>();
  }
  HIDDEN void Flatten();
  HIDDEN void SetOptions(const LMJsonOptionsPtr& options, int depth);
  HIDDEN void ToSafely(const Engine::Storage& storage, void* result) const;
  HIDDEN const LMJsonList& RequireList() const;
  HIDDEN const LMJsonDictionary& RequireDictionary() const;

  Engine::Value _obj;
  LMJsonOptionsPtr _options;
};

}  // namespace Lumora::Corla
