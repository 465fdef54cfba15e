#pragma once

#include <set>

#include "host/diagnostics/panel/scroll_area.h"

namespace Lumora::Nimbra::Debugging {

/// The objects of all scenes, one a line. An arrow unfolds what lies below an object. There are only as many widgets as
/// there is room for, so a scene may have any number of objects.
class HIDDEN ObjectTree : public Engine::Component {
 public:
  static Engine::Ref<ObjectTree> AddTo(const Widgets::Widget& parent);
  Engine::Action<Widgets::Widget> chosen;  ///< Called with none, too, when the chosen object was destroyed.

 protected:
  void OnEnable() override { _age = kMostAge; }
  void OnLateUpdate() override;

 private:
  static constexpr float kMostAge = 0.5f;  // in seconds of real time: then scenes are read again
  struct Line {
    Engine::Text text;
    Widgets::Widget object;  // none for the name of a scene
    int32_t depth = 0;
    bool hasChildren = false;
  };
  struct Row {
    Engine::Ref<Engine::Button> line, arrow;
  };

  void Read();
  void Read(const Engine::SceneObject& object, int32_t depth);
  void ShowRows();
  void AddRow();
  void Choose(const Widgets::Widget& object);
  void Unfold(size_t row);

  std::vector<Line> _lines;
  std::vector<Row> _rows;
  size_t _first = 0;            // the line that the first row shows
  std::set<int32_t> _unfolded;  // by their ids
  Widgets::Widget _chosen;
  bool _isAnyChosen = false;
  float _age = kMostAge;
};

}  // namespace Lumora::Nimbra::Debugging
