/*
 * Builds two canvases with 100 rows of five labels, one with a vertical layout and a horizontal
 * one in each row, the other with none. Each Tick gives one label a new text and updates the
 * canvases, so the two sides differ by what the layouts cost.
 */
#include <benchmark/benchmark.h>

#include "compare.h"
#include "engine/scene/scene_object.h"
#include "engine/ui/layout.h"

/// One text of a long list changes, as a clock's does, beside the same in a list that no layout places.
namespace Engine {
namespace {

constexpr int32_t kRows = 100, kLabels = 5;

class List {
 public:
  explicit List(bool hasLayouts) : _root(SceneObject::Create("Canvas")) {
    _root->AddComponent<Canvas>();
    const Ref<SceneObject> list = Add(_root);
    if (hasLayouts) list->AddComponent<VerticalLayout>();
    for (int32_t i = 0; i < kRows; ++i) {
      const Ref<SceneObject> row = Add(list);
      if (hasLayouts) row->AddComponent<HorizontalLayout>();
      for (int32_t k = 0; k < kLabels; ++k) {
        // Overwritten in each round, so the last label of the last row remains.
        _clock = Add(row)->AddComponent<Label>();
        _clock->SetText(fmt::format("Label {} of {}", k, i));
      }
    }
    // The first update of the whole list happens here, outside Tick.
    Canvas::UpdateAll();
  }
  ~List() { DestroyNow(_root); }

  int32_t Tick() {
    // The number grows with each call, so the text is never the one already shown.
    _clock->SetText(fmt::format("{} seconds", ++_seconds));
    Canvas::UpdateAll();
    return _seconds;
  }

 private:
  static Ref<SceneObject> Add(const Ref<SceneObject>& parent) {
    const Ref<SceneObject> object = SceneObject::Create("Widget");
    object->SetParent(parent, false);
    object->AddComponent<UiTransform>();
    return object;
  }

  Ref<SceneObject> _root;
  Ref<Label> _clock;
  int32_t _seconds = 0;
};

void OneTextOfAList(benchmark::State& state) {
  List placed(true), plain(false);
  Compare(state, [&] { return placed.Tick(); }, [&] { return plain.Tick(); });
}
BENCHMARK(OneTextOfAList)->UseManualTime()->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace Engine
