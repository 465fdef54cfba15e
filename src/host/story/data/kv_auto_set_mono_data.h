#pragma once

#include "host/story/data/kv_data_box.h"

namespace Lumora::Nimbra::StoryPlus {

/// The kinds of values that a `KvAutoSetMonoData` holds.
enum class KvAutoSetMonoDataEnum {
  GameObject,
  Int,
  Float,
  String,
  Transform,
  RectTransform,
  Bool,
  Texture,
  Texture2D,
  Material,
  Sprite,
  Image,
  Color,
  Animator,
  AudioClip,
  Camera,
  Canvas,
  MeshRenderer,
  SkinnedMeshRenderer,
  Shader,
  Vector3
};

/// What authoring tools show: single values, lists, or both.
enum class KvAutoDataType { 字段, 集合, 集合与字段 };

/// A value of one of the kinds. Only the box of its kind counts; an absent one holds the default.
class KvObjectDataTwo {
  REFLECT()
 public:
  KvObjectDataTwo() = default;
  explicit KvObjectDataTwo(KvAutoSetMonoDataEnum kind) : kind(kind) {}

  Engine::Text tips;
  KvAutoSetMonoDataEnum kind = KvAutoSetMonoDataEnum::GameObject;
  std::shared_ptr<KvIntData> kvInt;
  std::shared_ptr<KvLongData> kvLong;
  std::shared_ptr<KvFloatData> kvFloat;
  std::shared_ptr<KvDoubleData> kvDouble;
  std::shared_ptr<KvStringData> kvString;
  std::shared_ptr<KvBoolData> kvBool;
  std::shared_ptr<KvGameObjectData> kvGameObject;
  std::shared_ptr<KvTransformData> kvTransform;
  std::shared_ptr<KvTextureData> kvTexture;
  std::shared_ptr<KvSpriteData> kvSprite;
  std::shared_ptr<KvColorData> kvColor;
  std::shared_ptr<KvAudioClipData> kvAudioClip;
  std::shared_ptr<KvAnimationCurveData> kvAnimationCurve;
  std::shared_ptr<KvCameraData> kvCamera;
  std::shared_ptr<KvCanvasData> kvCanvas;
  std::shared_ptr<KvRectTransformData> kvRectTransform;
  std::shared_ptr<KvAnimatorData> kvAnimator;
  std::shared_ptr<KvMaterialData> kvMaterial;
  std::shared_ptr<KvMeshRendererData> kvMeshRenderer;
  std::shared_ptr<KvSkinnedMeshRendererData> kvSkinnedMeshRenderer;
  std::shared_ptr<KvImageData> kvImage;
  std::shared_ptr<KvTexture2DData> kvTexture2D;
  std::shared_ptr<KvShaderData> kvShader;
  std::shared_ptr<KvVector3Data> kvVector3;

  Engine::Value Value() const;
  /// Takes exactly the kind's type, or for objects also a derived one and none. Anything else throws
  /// `InvalidCastException`, and none for a number and the like `NullReferenceException`.
  HIDDEN void SetValue(const Engine::Value& value);
  Engine::Text GetValueType() const;  ///< "GameObject", "int", ...
};

/// A value with a name.
class KvObjectData : public KvObjectDataTwo {
  REFLECT()
 public:
  KvObjectData() = default;
  explicit KvObjectData(Engine::Text key) : Key(std::move(key)) {}
  Engine::Text Key;
};

/// A list of values of one kind, with a name.
class AutoListData {
  REFLECT()
 public:
  using Items = std::shared_ptr<std::vector<std::shared_ptr<KvObjectDataTwo>>>;

  AutoListData() = default;
  AutoListData(Engine::Text name, KvAutoSetMonoDataEnum kind);  ///< With one value.

  Engine::Text ListName;
  Engine::Text Tips = "";
  KvAutoSetMonoDataEnum KvAutoDataType = KvAutoSetMonoDataEnum::GameObject;
  Items KvObjectDataList = std::make_shared<Items::element_type>();

  /// Gives the list another kind, and one new value in place of those that it had.
  void ResetDataType(KvAutoSetMonoDataEnum kind);
};

/// Hands code what an author has chosen in the scene, by name:
///
///     {"type": "Lumora.Nimbra.StoryPlus.KvAutoSetMonoData", "LabelName": ["door"], "LabelAllGameObjects": [
///       {"Key": "door", "kind": "GameObject", "kvGameObject": {"Value": "#Door"}}]}
///
///     var door = (SceneObject)data.GetValue("door");
///     var stars = data.GetValueList<Sprite>("stars");
///
/// Only names that stand in `LabelName` or `LabelNameList`, too, are found. Of several values with one name the first
/// counts.
class KvAutoSetMonoData : public Engine::Component {
  REFLECT()
 public:
  using Names = std::shared_ptr<std::vector<Engine::Text>>;
  using Values = std::shared_ptr<std::vector<std::shared_ptr<KvObjectData>>>;
  using Lists = std::shared_ptr<std::vector<std::shared_ptr<AutoListData>>>;

  Values LabelAllGameObjects = std::make_shared<Values::element_type>();
  Lists LabellAllGameObjectSList = std::make_shared<Lists::element_type>();
  Names LabelName = std::make_shared<Names::element_type>();
  Names LabelNameList = std::make_shared<Names::element_type>();

  // For authoring tools:
  Engine::Text AutoPaths, AutoClassName, AutoClassID;
  StoryPlus::KvAutoDataType KvAutoDataType = StoryPlus::KvAutoDataType::字段;
  bool ShowTips = false;
  KvAutoSetMonoDataEnum KvAutoSetMonoDataEnumListSet = KvAutoSetMonoDataEnum::GameObject;

  Engine::Action<> DestoryAc;  ///< Called once when the component is destroyed.

  // A name that isn't there is an error in the log. The result is then none.
  Engine::Value GetValue(const Engine::Text& name) const;
  /// Replaces a value by another one of its kind. Throws `InvalidCastException` for anything else.
  void SetValue(const Engine::Text& name, const Engine::Value& value);
  std::shared_ptr<std::vector<Engine::Value>> GetListValue(const Engine::Text& name) const;  ///< A new list.
  void DeleValue(const Engine::Text& name);
  void ClearnAllGameObjects();  ///< Removes all single values.

 protected:
  void OnDestroy() override;

 private:
  std::shared_ptr<KvObjectData> Find(const Engine::Text& name, std::string_view complaint) const;
};

}  // namespace Lumora::Nimbra::StoryPlus
