/*
 * Times a scrolling frame of a ScrollPanel with 100,000 rows against one with 100. Each List
 * builds its panel from JSON, serves as the asset source for it and moves the container before
 * every step, so the two differ only in their number of rows.
 */
#include <benchmark/benchmark.h>

#include "compare.h"
#include "engine/content/stored_document.h"
#include "engine/scene/frame.h"
#include "host/interaction/scrolling/scroll_panel.h"

/// A frame in which a list of 100,000 rows scrolls, beside one in which a list of 100 rows does.
namespace Lumora::Nimbra::Interaction {
namespace {

using namespace Engine;

class List : public IAssetSource {
 public:
  explicit List(int32_t rows) {
    const std::string_view row = R"({"objects": [{"name": "Row", "transform": {"type": "UiTransform"}}]})";
    _source->itemSize = 50;
    _source->templatePrefab = StoredDocument(row, "row.template").MakeTemplate(*this);
    // Filling a row merely stores its index in a field, so hardly any of the time goes to the
    // content of rows.
    _source->SetScrollData(
        [rows] { return rows; }, [](const Ref<SceneObject>& item, int32_t index) { item->hideFlags = index; });
    const std::string_view list = R"({"objects": [{"name": "List",
        "transform": {"type": "UiTransform", "sizeDelta": [300, 600]},
        "components": [{"type": "Lumora.Nimbra.Interaction.ScrollPanel", "container": "#List/Content", "scrollMode": "Vertical",
                        "scrollDataSourceObject": "rows"}],
        "children": [{"name": "Content", "transform": {"type": "UiTransform"}}]}]})";
    StoredDocument(list, "list.scene").AddTo(Scene::Active(), *this);
    _panel = SceneObject::Find("List")->GetComponent<ScrollPanel>();
    // Both lists live at once and are looked up by name. Without the new name, the second one
    // could find the panel of the first.
    _panel->SetName("Found");
    Frame::Step(0);
  }
  ~List() override { Destroy(_panel->Owner()); }

  float ScrollInAFrame() {
    // The place goes up to 4012 and then back to 0. With a view 600 high that ends at 4612, still
    // within the 5000 that 100 rows of 50 take up, so the short list does not run out of rows.
    _place = _place < 4000 ? _place + 17 : 0;
    _panel->Container()->SetAnchoredPosition({0, _place});
    Frame::Step(1 / 60.f);
    return _place;
  }

  // Whatever name is asked for, the answer is the one source, which is how "rows" in the scene
  // finds it.
  Value Load(std::string_view, const TypeInfo&, std::string_view) const override { return _source; }

 private:
  const std::shared_ptr<ScrollDataSource> _source = std::make_shared<ScrollDataSource>();
  Ref<ScrollPanel> _panel;
  float _place = 0;
};

void LongListBesideShortOne(benchmark::State& state) {
  List longOne(100'000), shortOne(100);
  Compare(state, [&] { return longOne.ScrollInAFrame(); }, [&] { return shortOne.ScrollInAFrame(); });
}
BENCHMARK(LongListBesideShortOne)->UseManualTime();

}  // namespace
}  // namespace Lumora::Nimbra::Interaction
