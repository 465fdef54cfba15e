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

/// Finds values by their keys in the lists of a component. It knows these from the type table: `IntDatas` holds the entries
/// of the kind `Int`.
///
/// A kind's values are copied at the first look-up, and again when the list has got another length.
class SceneDataValues {
 public:
  explicit SceneDataValues(const Engine::TypeInfo& owner) : _owner(owner) {}

  /// The value with this key, or null.
  const Engine::Value* Find(void* owner, SceneDataType kind, const Engine::Text& key);
  /// The place in its list of the first entry with exactly this key, or -1.
  int32_t IndexOf(void* owner, SceneDataType kind, const Engine::Text& key);

 private:
  struct List {
    const Engine::FieldInfo* field;  ///< Null for a number that is no kind.
    Engine::Dictionary<Engine::Text, Engine::Value> copies;
  };
  List& ListOf(SceneDataType kind);

  const Engine::TypeInfo& _owner;
  std::unordered_map<SceneDataType, List> _lists;
};

/// What `SceneData` and `SceneDataArray` share. `Self` has the members of every kind: `SCENE_DATA_MEMBERS`.
template <class Self>
class SceneDataStore : public Engine::Component {
 public:
  using Text = Engine::Text;

  std::vector<Text> LabelData;  ///< The first label is the one of the calls without a label.

  /// Whether there is a value of this kind.
  bool Contain(const Text& labelName, const Text& elementName, SceneDataType getType) const {
    return _values.Find(Owner(), getType, labelName + elementName);
  }
  [[deprecated("用Contain(string labelName, string elementName, SceneDataType getType)方法替代")]]
  bool Contain(const Text& labelName, const Text& elementName) const {
    return Contain(labelName, elementName, SceneDataType::Object);
  }
  /// The place in its list of the first entry with exactly this key, or -1.
  int32_t GetIndex(SceneDataType typeEnum, const Text& key) const {
    const int32_t index = _values.IndexOf(Owner(), typeEnum, key);
    if (index < 0) DebugError(fmt::format("{}类型找不到key:{}", Engine::Value(typeEnum).ToText(), key));
    return index;
  }
  /// `destroyAction` is called once, when the component is destroyed. It replaces an earlier one.
  void InitDestroyAction(Engine::Action<> destroyAction) { _destroyAction = std::move(destroyAction); }
  /// Is told what is missing. By itself it does nothing.
  virtual void DebugError([[maybe_unused]] const Text& log) const {}

 protected:
  HIDDEN void OnDestroy() override {
    if (const auto action = std::exchange(_destroyAction, nullptr); action && action.IsAlive()) action();
  }
  HIDDEN const Text& FirstLabel(const Text& elementName) const {
    if (!LabelData.empty()) return LabelData.front();
    DebugError("当前标签无数据或着为空! ID:" + elementName);
    throw Engine::ArgumentOutOfRangeException("LabelData", "The component has no label.");
  }
  /// None when it is missing.
  HIDDEN Engine::Value Find(SceneDataType kind, const Text& labelName, const Text& elementName) const {
    const Engine::Value* value = _values.Find(Owner(), kind, labelName + elementName);
    if (value) return *value;
    DebugError(fmt::format("找不到标签:[{}],ID:[{}]的值!({})", labelName, elementName, Engine::Value(kind).ToText()));
    return {};
  }
  template <class T>
  T GetData(SceneDataType kind, const Text& labelName, const Text& elementName) const {
    const Engine::Value value = Find(kind, labelName, elementName);
    return value ? value.As<T>() : T();
  }

 private:
  void* Owner() const { return const_cast<Self*>(static_cast<const Self*>(this)); }

  Engine::Action<> _destroyAction;
  HIDDEN mutable SceneDataValues _values{Engine::TypeOf<Self>()};
};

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
    return this->template GetData<Held<__VA_ARGS__>>(SceneDataType::Kind, labelName, elementName);          \
  }
