/*
 * Compiles C# source into a guest, fills one of its components from a stored scene, and lets the
 * guest report what it finds in its own fields. The document can only be checked and added once
 * the guest exists, because the component's type is defined there. Read then confirms the stored
 * values, and Copy confirms that a copied object has equal but separate data.
 */
#include "engine/content/stored_document.h"
#include "engine/hot/guest.h"
#include "engine/scene/world.h"
#include "support/no_assets.h"

namespace Engine {
namespace {

// The fields cover an enum with a byte base, nullables, nested structs, lists, a dictionary and
// class instances. Copy also makes root point to itself and puts it in two fields, so copying has
// to handle a cycle and a shared instance.
constexpr std::string_view kForest = R"(
using System;
using System.Collections.Generic;
using Engine;

enum Kind : byte { Elm, Oak = 200 }
struct Span { public int from, to; }
struct Branch { public string name; public SceneObject nest; public List<int> leaves; }
class Root { public string name; public Root next; public Branch above; }

class Tree : Component {
  public Kind kind;
  public List<Kind> neighbours;
  public float? height;
  public int? age = 5;
  public Kind? graft;
  public char letter;
  public Span rings;
  public Span? maybe;
  public Span[] spans;
  public List<Branch> branches;
  public Dictionary<string, Span> table;
  public Root root, sameRoot;
  public object boxed;
  public Guid id;
  public Vector3 size = new Vector3(1, 1, 1);

  static Tree At(string name) => SceneObject.Find(name).GetComponent<Tree>();
  static string Read() {
    Tree tree = At("Tree");
    return $"{tree.kind} {string.Join(",", tree.neighbours)} {tree.height} {tree.age == null} {tree.graft} {tree.letter} " +
           $"{tree.rings.to} {tree.maybe.Value.to} {tree.spans[1].to} {tree.branches[0].nest.Name} {tree.table["a"].from} " +
           $"{tree.root.above.name} {tree.size}";
  }
  static string Copy() {
    Tree tree = At("Tree");
    tree.root.next = tree.sameRoot = tree.root;
    tree.boxed = tree.rings;
    tree.id = Guid.NewGuid();
    Tree copy = tree.Owner.Copy().GetComponent<Tree>();
    copy.branches[0].leaves.Add(9);
    copy.root.name = "new";
    bool isWhole = copy.kind == tree.kind && copy.rings.to == 7 && copy.maybe.Value.to == 8 && copy.spans[1].to == 3 &&
                   copy.table["a"].from == 2 && ((Span)copy.boxed).to == 7 && copy.id == tree.id && copy.letter == 'é';
    bool isApart = tree.branches[0].leaves.Count == 2 && tree.root.name == "old" && tree.branches[0].nest == tree.Owner.GetChild(0);
    bool isRelated = copy.branches[0].nest == copy.Owner.GetChild(0) && copy.root.next == copy.root && copy.sameRoot == copy.root;
    return $"{isWhole} {isApart} {isRelated}";
  }
}
)";

// A list fills a struct's fields in order, and what it leaves out keeps its value: "size" [4, 5]
// over the default (1, 1, 1) gives (4, 5, 1), and "maybe" [1, 8] sets to to 8. An enum may be
// given by name or number, so 200 reads as Oak.
constexpr std::string_view kScene =
    R"({"objects": [{"name": "Tree", "children": [{"name": "Nest"}], "components": [{"type": "Tree",
    "kind": "Oak", "neighbours": ["Elm", 200], "height": 2.5, "age": null, "graft": "Oak", "letter": "é",
    "rings": {"to": 7}, "maybe": [1, 8], "spans": [[], [2, 3]], "table": {"a": [2]}, "size": [4, 5],
    "branches": [{"name": "low", "nest": "#./Nest", "leaves": [1, 2]}],
    "root": {"name": "old", "above": {"name": "trunk"}}}]}]})";

TEST_F(World, ScenesAndCopiesKnowTheTypesOfHotCode) {
  Guest guest(CompileGuest(kForest));
  const StoredDocument document(kScene, "forest.scene");
  for (const auto& mistake : document.Check()) ADD_FAILURE() << mistake.message.View();
  document.AddTo(scene, NoAssets());
  EXPECT_EQ(guest.Call("Tree", "Read").As<Text>(), "Oak Elm,Oak 2.5 True Oak é 7 8 3 Nest 2 trunk (4, 5, 1)");
  // The three answers say that the values arrived, that changes to the copy leave the original
  // alone, and that references inside the object lead to the copy's own child and root.
  EXPECT_EQ(guest.Call("Tree", "Copy").As<Text>(), "True True True");
  EXPECT_THAT(console.Take(), testing::IsEmpty());
}

}  // namespace
}  // namespace Engine
