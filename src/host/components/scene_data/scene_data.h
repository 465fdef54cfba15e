#pragma once

#include "host/components/scene_data/scene_data_store.h"

namespace Lumora::CodingTools {

/// Values that a scene's author gives to its code, by name: numbers, texts, colours, objects, assets and more, one list for
/// each kind.
///
///     {"type": "Lumora.CodingTools.SceneData", "LabelData": ["Boat"],
///      "FloatDatas": [{"Key": "BoatSpeed", "Value": 2.5}],
///      "SceneObjectDatas": [{"Key": "BoatSail", "Value": "#Boat/Sail"}]}
///
/// C# asks with `data.GetFloat("Speed")`, or `data.GetFloat("Boat", "Speed")` for another label than the first. A missing
/// value is none or zero. Two entries of one kind with the same key are an error at every look-up of that kind.
class SceneData : public SceneDataStore<SceneData> {
  REFLECT()
  template <class T>
  using Held = T;

 public:
  SCENE_DATA_KINDS(SCENE_DATA_MEMBERS)

  /// Reads a text asset as a table. Throws when it is missing or blank.
  ExcelData GetExcelData(const Engine::Text& elementName) const { return ExcelData::Read(GetTextAsset(elementName)); }
  ExcelData GetExcelData(const Engine::Text& labelName, const Engine::Text& elementName) const {
    return ExcelData::Read(GetTextAsset(labelName, elementName));
  }
};

}  // namespace Lumora::CodingTools
