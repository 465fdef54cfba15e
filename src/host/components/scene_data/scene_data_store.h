#pragma once

#include "engine/core/dictionary.h"
#include "engine/scene/component.h"
#include "host/components/scene_data/scene_data_kinds.h"

namespace Lumora::CodingTools {

/// A table that came as JSON, such as the one that a spreadsheet exports:
/// `{"SheetDatas": [{"SheetName": "Animals", "Datas": [["cat", 3], ["dog", 5]]}]}`. Every cell becomes a text.
struct SheetData {
  REFLECT(struct)
  Engine::Text SheetName;
  std::shared_ptr<std::vector<Engine::Array<Engine::Text>>> Datas;  ///< The rows. None when the file has none.
};
struct ExcelData {
  REFLECT(struct)
  std::shared_ptr<std::vector<SheetData>> SheetDatas;  ///< None when the file has none.

  HIDDEN static ExcelData Read(const std::shared_ptr<Engine::TextAsset>& file);
};

/// What `SceneData` and `SceneDataArray` share. `Self` has the members of every kind: `SCENE_DATA_MEMBERS`.
///
/// A cache is filled at the first look-up, and again when the list has got another length.
template <class Self>
class SceneDataStore : public Engine::Component {
 public:
  using Text = Engine::Text;

  std::vector<Text> LabelData;  ///< The first label is the one of the calls without a label.

  /// Whether there is a value of this kind.
  bool Contain(const Text& labelName, const Text& elementName, SceneDataType getType) const;
  [[deprecated("用Contain(string labelName, string elementName, SceneDataType getType)方法替代")]]
  bool Contain(const Text& labelName, const Text& elementName) const {
    return Contain(labelName, elementName, SceneDataType::Object);
  }
  /// The place in its list of the first entry with exactly this key, or -1.
  int32_t GetIndex(SceneDataType typeEnum, const Text& key) const;
  /// `destroyAction` is called once, when the component is destroyed. It replaces an earlier one.
  void InitDestroyAction(Engine::Action<> destroyAction) { _destroyAction = std::move(destroyAction); }
  /// Is told what is missing. By itself it does nothing.
  virtual void DebugError([[maybe_unused]] const Text& log) const {}

 protected:
  template <class T>
  using Cache = Engine::Dictionary<Text, T>;

  HIDDEN void OnDestroy() override {
    if (const auto action = std::exchange(_destroyAction, nullptr); action && action.IsAlive()) action();
  }
  HIDDEN const Text& FirstLabel(const Text& elementName) const;
  template <class Entry, class T>
  T GetData(SceneDataType kind, const std::vector<std::shared_ptr<Entry>>& list, Cache<T>& cache, const Text& labelName,
            const Text& elementName) const;

 private:
  /// Calls `use` with the list and the cache of a kind; not at all for a number that is none.
  template <class Use>
  void Visit(SceneDataType kind, Use use) const;
  template <class Entry, class T>
  static void InitCache(const std::vector<std::shared_ptr<Entry>>& list, Cache<T>& cache);

  Engine::Action<> _destroyAction;
};

template <class Self>
template <class Use>
void SceneDataStore<Self>::Visit(SceneDataType kind, Use use) const {
  const auto& self = static_cast<const Self&>(*this);
#define SCENE_DATA_CASE(Kind, ...) \
  case SceneDataType::Kind: return use(self.Kind##Datas, self._cacheOf##Kind);
  switch (kind) {
    SCENE_DATA_KINDS(SCENE_DATA_CASE)
    case SceneDataType::Null: break;
  }
#undef SCENE_DATA_CASE
}

template <class Self>
bool SceneDataStore<Self>::Contain(const Text& labelName, const Text& elementName, SceneDataType getType) const {
  bool contains = false;
  Visit(getType, [&](const auto& list, auto& cache) {
    InitCache(list, cache);
    contains = cache.Has(Text(labelName + elementName));
  });
  return contains;
}

template <class Self>
int32_t SceneDataStore<Self>::GetIndex(SceneDataType typeEnum, const Text& key) const {
  int32_t index = -1;
  Visit(typeEnum, [&](const auto& list, auto&) {
    const auto found = std::ranges::find_if(list, [&](const auto& entry) { return entry && entry->Key == key; });
    if (found != list.end()) index = static_cast<int32_t>(found - list.begin());
  });
  if (index < 0) DebugError(fmt::format("{}类型找不到key:{}", Engine::Value(typeEnum).ToText(), key));
  return index;
}

template <class Self>
const Engine::Text& SceneDataStore<Self>::FirstLabel(const Text& elementName) const {
  if (!LabelData.empty()) return LabelData.front();
  DebugError("当前标签无数据或着为空! ID:" + elementName);
  throw Engine::ArgumentOutOfRangeException("LabelData", "The component has no label.");
}

template <class Self>
template <class Entry, class T>
T SceneDataStore<Self>::GetData(SceneDataType kind, const std::vector<std::shared_ptr<Entry>>& list, Cache<T>& cache,
                                const Text& labelName, const Text& elementName) const {
  InitCache(list, cache);
  if (const T* value = cache.Find(Text(labelName + elementName))) return *value;
  DebugError(fmt::format("找不到标签:[{}],ID:[{}]的值!({})", labelName, elementName, Engine::Value(kind).ToText()));
  return {};
}

template <class Self>
template <class Entry, class T>
void SceneDataStore<Self>::InitCache(const std::vector<std::shared_ptr<Entry>>& list, Cache<T>& cache) {
  if (cache.Count() == list.size()) return;
  cache.Clear();
  for (const auto& entry : list) {
    if (!entry || entry->Key == nullptr) throw Engine::ArgumentNullException("key");
    if (!cache.Add(entry->Key, entry->Value)) {
      throw Engine::ArgumentException(fmt::format("Two entries have the key '{}'.", entry->Key));
    }
  }
}

}  // namespace Lumora::CodingTools

/// The members of one kind. `Held<T>` is what an entry holds. The key is a label with the name of an element behind it.
#define SCENE_DATA_MEMBERS(Kind, ...)                                                                       \
  class Kind##Data {                                                                                        \
    REFLECT()                                                                                               \
   public:                                                                                                  \
    Kind##Data() = default;                                                                                 \
    Kind##Data(Engine::Text key, Held<__VA_ARGS__> value) : Key(std::move(key)), Value(std::move(value)) {} \
    Engine::Text Key = "";                                                                                  \
    Held<__VA_ARGS__> Value{};                                                                              \
  };                                                                                                        \
  std::vector<std::shared_ptr<Kind##Data>> Kind##Datas;                                                     \
  Held<__VA_ARGS__> Get##Kind(const Engine::Text& elementName) const {                                      \
    return Get##Kind(FirstLabel(elementName), elementName);                                                 \
  }                                                                                                         \
  Held<__VA_ARGS__> Get##Kind(const Engine::Text& labelName, const Engine::Text& elementName) const {       \
    return GetData(SceneDataType::Kind, Kind##Datas, _cacheOf##Kind, labelName, elementName);               \
  }                                                                                                         \
  HIDDEN mutable Cache<Held<__VA_ARGS__>> _cacheOf##Kind;
