/*
 * Shows a window with the object tree and, beside or below it, the details of the chosen object.
 * Choosing an object empties the details and builds them anew: its active state, then a heading
 * for each component with the public members that can be read and written. Members of simple types
 * get a control that changes them, and the others become a read-only text from Describe. Callbacks
 * read the live object whenever a control refreshes, so they check that it still exists.
 */
#include "host/diagnostics/panel/object_inspector.h"

#include "engine/core/guarded.h"
#include "engine/core/original_of.h"
#include "host/diagnostics/panel/bound_control.h"
#include "host/diagnostics/panel/object_tree.h"

namespace Lumora::Nimbra::Debugging {

using namespace Engine;
using Widgets::Widget;

namespace {

/// A value in a few words.
Text Describe(const Value& value) {
  if (!value) return "none";
  const TypeInfo& type = *value.Type();
  // Containers are tested before structs, so one with three elements gives "3 items" and not its
  // fields.
  if (type.container) return fmt::format("{} items", type.container->count(value.Instance()));
  if (value.Is<Ref<Object>>()) return value.As<Ref<Object>>()->Name();
  if (type.kind != TypeKind::Struct) return value.ToText();
  // Structs are described field by field through recursion: public fields 1 and 2 give "(1, 2)",
  // and a nested struct gets its own brackets.
  std::string parts;
  for (const FieldInfo* field : type.AllFields()) {
    if (!field->isStatic && field->isPublic)
      parts += (parts.empty() ? "" : ", ") + Describe(field->Get(value)).String();
  }
  return "(" + parts + ")";
}

// Decides between an editable control and a text. Enumerations marked Flags are left out, since
// their values can be combinations that no single name stands for.
bool CanBeChanged(const TypeInfo& type) {
  const TypeKind kind = type.kind;
  return kind == TypeKind::Bool || kind == TypeKind::Int32 || kind == TypeKind::Float || kind == TypeKind::Text ||
         (type.IsEnum() && !type.FindMark("Flags"));
}

/// A member of a component, which may be destroyed while it is shown.
template <class Member>
void AddMember(const Widget& parent, const Ref<Component>& component, const Member& member) {
  // The callbacks hold a reference to the member, not a copy, so its reflection data must outlive
  // the controls.
  const TypeInfo& type = *member.storage->type;
  const bool isPlain = CanBeChanged(type);
  // A type that can't be changed is presented as Text. As no setter is given below, its control is
  // read-only and the description is never written back.
  OptionProperty property{.type = std::make_shared<OptionType>(isPlain ? type : TypeOf<Text>()),
                          .get = [component, &member, isPlain]() -> Value {
                            if (!component) return nullptr;
                            const Value value = member.Get(OriginalOf(component));
                            return isPlain ? value : Value(Describe(value));
                          }};
  if (isPlain) {
    property.set = [component, &member](const Value& value) {
      if (component) member.Set(OriginalOf(component), value);
    };
  }
  // Guarded, since Add throws when no control fits the type, and the remaining members should
  // still be listed.
  Guarded([&] { OptionControls::Add(parent, member.name, property); });
}

/// Whether a member is the component's own business, and can be read and written.
bool IsShown(const MemberInfo& member) {
  // What Object itself declares is left out, as it would otherwise turn up again under each
  // component.
  return member.isPublic && !member.isStatic && member.declaringType != &TypeOf<Object>();
}

void ShowDetails(const Widget& content, const Widget& object) {
  Widgets::AddHeading(content, object->Name());
  OptionControls::Add(
      content, "Active",
      {.type = OptionType::Of<bool>(),
       .get = [object]() -> Value { return object && object->ActiveSelf(); },
       .set =
           [object](const Value& value) {
             if (object) object->SetActive(value.As<bool>());
           }});
  for (const Ref<Component>& component : object->GetComponents<Component>()) {
    const TypeInfo& type = ClassOf(*component);
    Widgets::AddHeading(content, type.Name());
    for (const PropertyInfo* property : type.AllProperties()) {
      // A property counts as writable if it gives an address, or has both a getter and a setter.
      const bool isReadWrite = property->address || (property->getter && property->setter);
      if (IsShown(*property) && isReadWrite) AddMember(content, component, *property);
    }
    for (const FieldInfo* field : type.AllFields()) {
      if (IsShown(*field) && !field->isReadOnly) AddMember(content, component, *field);
    }
  }
}

}  // namespace

void ObjectInspector::OnCreate() {
  constexpr float kBarHeight = 60;
  const Widget window = Widgets::AddBox(Owner(), "Window", Widgets::Colors::kWindow, false)->Owner();
  const Widget close = Widgets::AddButton(window, "Close", "×", [this] { Hide(); })->Owner();
  Widgets::Place(close, {1, 1}, {1, 1}, {-72, -kBarHeight}, {-12, -6});
  // On an upright screen the details stand below the tree.
  const bool isWide = Screen::Width() > Screen::Height();
  const Ref<ObjectTree> tree = ObjectTree::AddTo(window);
  // On a wide screen the tree takes the left 45 percent at full height; on an upright one it takes
  // the upper half at full width. The details get the rest, and the bar's height stays free at the
  // top.
  Widgets::Place(tree->Owner(), {0, isWide ? 0 : 0.5f}, {isWide ? 0.45f : 1, 1}, {12, 8}, {-8, -kBarHeight - 8});
  const Ref<ScrollArea> details = ScrollArea::AddTo(window, "Details");
  Widgets::Place(
      details->Owner(), {isWide ? 0.45f : 0, 0}, {1, isWide ? 1 : 0.5f}, {8, 8}, {-12, isWide ? -kBarHeight - 8 : -8});
  // The tree passes none when the chosen object was destroyed; then the details are just emptied.
  tree->chosen = [details](const Widget& object) {
    Widgets::DestroyChildren(details->Content());
    if (object) ShowDetails(details->Content(), object);
  };
}

void ObjectInspector::Show() { Owner()->SetActive(true); }

}  // namespace Lumora::Nimbra::Debugging
