/*
 * Lists the objects of the scenes as a flat series of lines and shows them with a small pool of
 * reused rows. Read walks the scenes about twice a second and descends into unfolded objects only.
 * OnLateUpdate then lets ShowRows lay the rows over the part of the list that is scrolled into
 * view. Clicks find their line through _first plus the row's number, so _lines and _first must
 * match what the rows show.
 */
#include "host/diagnostics/panel/object_tree.h"

#include <algorithm>

#include "engine/scene/frame.h"
#include "engine/scene/scene.h"

namespace Lumora::Nimbra::Debugging {

using namespace Engine;
using Widgets::Widget;

namespace {

constexpr float kLineHeight = 48, kIndent = 26;

}  // namespace

Ref<ObjectTree> ObjectTree::AddTo(const Widget& parent) {
  const Ref<ScrollArea> area = ScrollArea::AddTo(parent, "Tree");
  // The layout and the fitter would otherwise override the positions and the height that ShowRows
  // sets.
  area->Content()->GetComponent<VerticalLayout>()->SetEnabled(false);  // the tree places its rows itself
  area->Content()->GetComponent<ContentSizeFitter>()->SetEnabled(false);
  return area->Owner()->AddComponent<ObjectTree>();
}

void ObjectTree::Read() {
  _lines.clear();
  std::vector<Ref<Scene>> scenes = Scene::Loaded();
  // An object kept across loads may live in a scene that Loaded() doesn't list, so the tree's own
  // scene is added if it is absent.
  if (std::ranges::find(scenes, Owner()->GetScene()) == scenes.end()) scenes.push_back(Owner()->GetScene());
  for (const Ref<Scene>& scene : scenes) {
    _lines.push_back({.text = "Scene " + scene->Name()});
    for (const auto& root : scene->Roots()) Read(*root, 0);
  }
}
void ObjectTree::Read(const SceneObject& object, int32_t depth) {
  if (object.IsDestroyed()) return;
  _lines.push_back({object.Name(), const_cast<SceneObject*>(&object), depth, object.ChildCount() > 0});
  // A folded object still gets its line, with hasChildren set for the arrow, but the walk stops
  // there. Parents thus come before their children, in the order shown.
  if (!_unfolded.contains(object.InstanceId())) return;
  for (const auto& child : object.Children()) Read(*child, depth + 1);
}

void ObjectTree::OnLateUpdate() {
  // A reference to a destroyed object tests as none, just like no choice at all; _isAnyChosen
  // tells the two apart, so listeners are told once.
  if (_isAnyChosen && !_chosen) Choose(nullptr);
  _age += Time::UnscaledDelta();
  if (_age >= kMostAge) {
    _age = 0;
    Read();
  }
  ShowRows();
}

void ObjectTree::ShowRows() {
  const Ref<ScrollArea> area = Owner()->GetComponent<ScrollArea>();
  // The content is as high as the whole list, so scrolling fits it although few rows exist: 100
  // lines make 4800.
  Widgets::RectangleOf(area->Content())->SetSizeDelta({0, static_cast<float>(_lines.size()) * kLineHeight});
  // Two extra rows cover the lines cut off at both edges. A height of 480 needs 10 + 2 = 12 rows.
  const auto needed = static_cast<size_t>(std::max(0.f, area->VisibleHeight()) / kLineHeight) + 2;
  while (_rows.size() < needed) AddRow();
  // At an offset of 100 this is 2, so the first row shows the third line.
  _first = static_cast<size_t>(std::max(0.f, area->Offset()) / kLineHeight);
  for (size_t i = 0; i < _rows.size(); ++i) {
    const auto& [button, arrow] = _rows[i];
    const size_t index = _first + i;
    button->Owner()->SetActive(index < _lines.size());
    if (index >= _lines.size()) continue;
    const Line& line = _lines[index];
    const float top = -static_cast<float>(index) * kLineHeight, left = static_cast<float>(line.depth) * kIndent;
    Widgets::Place(button->Owner(), {0, 1}, {1, 1}, {left, top - kLineHeight + 2}, {0, top});
    arrow->Owner()->SetActive(line.hasChildren);
    const bool isUnfolded = line.object && _unfolded.contains(line.object->InstanceId());
    arrow->Owner()->GetComponentInChildren<Label>(true)->SetText(isUnfolded ? "−" : "+");
    // Looked up by name because the arrow inside the button has a label as well.
    const Ref<Label> label = button->Owner()->FindChild("Text")->GetComponent<Label>();
    label->SetText(line.text);
    const bool isSeen = line.object && line.object->ActiveInHierarchy();
    label->SetColor(isSeen ? Widgets::Colors::kText : Widgets::Colors::kFaint);
    const bool isChosen = line.object && line.object == _chosen;
    button->Owner()->GetComponent<Image>()->SetColor(
        isChosen      ? Widgets::Colors::kPress
        : line.object ? Widgets::Colors::kRow
                      : Widgets::Colors::kWindow);
  }
}

void ObjectTree::AddRow() {
  const size_t row = _rows.size();
  const Widget content = Owner()->GetComponent<ScrollArea>()->Content();
  // The handler captures the row's number and not an object, because scrolling gives the row other
  // lines.
  const Ref<Button> line = Widgets::AddButton(content, "Line", "", [this, row] {
    if (const Widget object = _lines[_first + row].object) Choose(object);
  });
  const Ref<Label> label = line->Owner()->FindChild("Text")->GetComponent<Label>();
  label->SetAlignment(TextAnchor::MiddleLeft);
  label->SetFontSize(20);
  Widgets::Place(label->Owner(), {0, 0}, {1, 1}, {kLineHeight + 6, 0});
  const Ref<Button> arrow = Widgets::AddButton(line->Owner(), "Arrow", "+", [this, row] { Unfold(row); });
  Widgets::Place(arrow->Owner(), {0, 0}, {0, 1}, {}, {kLineHeight, 0});
  _rows.push_back({line, arrow});
}

void ObjectTree::Choose(const Widget& object) {
  _chosen = object;
  _isAnyChosen = static_cast<bool>(object);
  if (chosen) chosen(object);
}

void ObjectTree::Unfold(size_t row) {
  const Widget object = _lines[_first + row].object;
  // A toggle: erase returns 0 if the id wasn't there, and then it is inserted.
  if (object && !_unfolded.erase(object->InstanceId())) _unfolded.insert(object->InstanceId());
  // Makes the next OnLateUpdate read the scenes at once instead of waiting for the interval to
  // pass.
  _age = kMostAge;
}

}  // namespace Lumora::Nimbra::Debugging
