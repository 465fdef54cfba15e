/*
 * Fills the options page and the system page, both grouped by category under headings. A change
 * merely marks a page, and the next OnLateUpdate empties its scroll area and fills it again. The
 * options page listens to the installed service while it is enabled; the system page listens to
 * the shared SystemLines, whose Add and Remove raise the change. A changed option value goes to
 * ShowValue and needs no rebuild.
 */
#include "host/diagnostics/panel/pages.h"

#include <algorithm>

#include "engine/core/guarded.h"

namespace Lumora::Nimbra::Debugging {

using namespace Engine;
using Widgets::Widget;

namespace {

/// Hands over the items of one category after the other, in the order in which these first appear.
template <class Item, class Show>
void ByCategory(const std::vector<Item>& items, Text (*categoryOf)(const Item&), Show show) {
  // Categories A, B, A yield A with two items, then B with one. Items keep their order within a
  // category.
  std::vector<Text> categories;
  for (const Item& item : items) {
    if (std::ranges::find(categories, categoryOf(item)) == categories.end()) categories.push_back(categoryOf(item));
  }
  for (const Text& category : categories) {
    std::vector<Item> members;
    std::ranges::copy_if(
        items, std::back_inserter(members), [&](const Item& item) { return categoryOf(item) == category; });
    show(category, members);
  }
}

}  // namespace

void ListPage::OnLateUpdate() {
  // Several changes within a frame cost one rebuild. The mark is cleared before Fill, so a change
  // raised during the filling leads to another rebuild and isn't lost.
  if (!std::exchange(_isChanged, false)) return;
  const Ref<ScrollArea> area = Owner()->GetComponent<ScrollArea>();
  Widgets::DestroyChildren(area->Content());
  Fill(area->Content());
}

void OptionsPage::OnEnable() {
  ListPage::OnEnable();
  // Asked on each enabling, so a service installed meanwhile is picked up when the page is next
  // enabled.
  _service = IOptionsService::Current();
  if (!_service) return;
  _service->OptionsUpdated += {Ref<OptionsPage>(this), &OptionsPage::MarkChanged};
  _service->OptionsValueUpdated += {Ref<OptionsPage>(this), &OptionsPage::ShowValue};
}
void OptionsPage::OnDisable() {
  // Unsubscribes from the service that was stored, as Current() may be another one by now.
  if (const auto service = std::exchange(_service, nullptr)) {
    service->OptionsUpdated -= {Ref<OptionsPage>(this), &OptionsPage::MarkChanged};
    service->OptionsValueUpdated -= {Ref<OptionsPage>(this), &OptionsPage::ShowValue};
  }
}

void OptionsPage::Fill(const Widget& content) {
  if (!_service) return;
  Options options = _service->Options();
  // Sorting comes before grouping, so priorities also order the categories: with Water at 5 and
  // Fire at 1, Fire comes first. Equal priorities keep the service's order.
  std::ranges::stable_sort(options, {}, [](const OptionPtr& option) { return option->sortPriority; });
  ByCategory<OptionPtr>(
      options, [](const OptionPtr& option) { return option->category; },
      [&](const Text& category, const Options& members) {
        Widgets::AddHeading(content, category);
        const Widget flow = Widgets::AddFlow(content, category);
        // Guarded one by one, so that an option no control can show doesn't keep the others off
        // the page.
        for (const OptionPtr& option : members) Guarded([&] { OptionControls::Add(flow, *option); });
      });
}

// Must be called before the page is first filled, because Fill uses _lines without a check.
// Filling waits for OnLateUpdate, which leaves time to call this right after the component is
// added.
void SystemPage::SetLines(std::shared_ptr<SystemLines> lines) {
  _lines = std::move(lines);
  _lines->changed += {Ref<SystemPage>(this), &SystemPage::MarkChanged};
}

void SystemPage::Fill(const Widget& content) {
  // Lines whose callback is no longer alive are dropped from the shared list itself, before any
  // callback is called.
  std::erase_if(_lines->all, [](const SystemLines::Line& line) { return !line.text.IsAlive(); });
  ByCategory<SystemLines::Line>(
      _lines->all, [](const SystemLines::Line& line) { return line.category; },
      [&](const Text& category, const std::vector<SystemLines::Line>& members) {
        Widgets::AddHeading(content, category);
        for (const SystemLines::Line& line : members) {
          constexpr float kNameWidth = 260, kPadding = 16;
          const Widget row = Widgets::AddBox(content, line.name, Widgets::Colors::kRow)->Owner();
          const Ref<HorizontalLayout> layout = row->AddComponent<HorizontalLayout>();
          layout->padding = {kPadding, kPadding, kPadding, kPadding};
          layout->expandsChildren = false;
          const Ref<Label> name = Widgets::AddLabel(row, line.name);
          name->SetColor(Widgets::Colors::kFaint);
          Widgets::Size(name->Owner(), kNameWidth, 0);
          Text text;
          // The text is fetched here, once per rebuild, and stays empty if the callback throws.
          Guarded([&] { text = line.text(); });
          const Ref<Label> value = Widgets::AddLabel(row, text);
          // The name has a fixed width of 260; the value asks for 1 and stretches over what
          // remains of the row.
          Widgets::Size(value->Owner(), 1, 0)->flexibleWidth = 1;
        }
      });
}

// Doesn't look for duplicates: adding the same category and name twice gives two lines, and the
// Remove with both takes away both.
void SystemLines::Add(const Text& name, const Delegate<Text()>& text, const Text& category) {
  all.push_back({category, name, text});
  changed();
}
void SystemLines::Remove(const Text& category) {
  std::erase_if(all, [&](const Line& line) { return line.category == category; });
  changed();
}
void SystemLines::Remove(const Text& category, const Text& name) {
  std::erase_if(all, [&](const Line& line) { return line.category == category && line.name == name; });
  changed();
}

}  // namespace Lumora::Nimbra::Debugging
