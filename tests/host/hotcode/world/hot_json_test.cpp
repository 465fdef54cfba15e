#include <gmock/gmock.h>

#include "engine/hot/guest.h"
#include "host/base/container/pellix.h"
#include "host/base/json/lm_json.h"
#include "host/base/json/lm_json_serializer.h"
#include "host/hotcode/domains/s_object_adaptor.h"
#include "host/hotcode/world/hot_type_hooks.h"
#include "support/console_lines.h"

/// What JSON and the container make of hot classes: the same as of the host's own.
namespace Brannock {
namespace {

using namespace Engine;
using Lumora::Corla::LMJson;

constexpr const char* kForest = R"(
using System.Collections.Generic;
using Brannock;

enum Mood { Calm, Merry, Wild }
class Fox : ISObject {
  public int a;
  public Mood mood = Mood.Merry;
  public List<Fox> cubs;
  readonly bool _isMade;
  public Fox() => _isMade = true;
  public bool IsMade() => _isMade;
  bool Lumora.Corla.IDestroyable.Destroyed => false;
  void System.IDisposable.Dispose() {}
})";

TEST(HotJson, MapsHotClassesForTheHostToo) {
  Guest guest(CompileSource(kForest, "-target:library " + ReferenceTo("World.Reference.dll")));
  guest.RegisterAdaptor<ISObjectAdaptor, ISObject>();
  Lumora::Corla::Pellix::AddTypeResolver(std::make_shared<HalvPellixTypeResolver>());
  Lumora::Corla::LMJsonSerializer::SerializeHandlers.push_back(std::make_shared<HalvSerializeHandler>());
  const TypeInfo& type = *guest.GetType("Fox");
  ConsoleLines console;
  const Value fox = LMJson::Deserialize(R"({"a": 1, "mood": 2, "cubs": [{"a": 7}]})")->To(type);
  ASSERT_EQ(fox.Type(), &type);
  EXPECT_EQ(guest.Invoke(*type.FindMethod("IsMade", 0), fox), Value(true)) << "its constructor has run";
  EXPECT_EQ(type.FindField("a")->Get(fox), Value(1));
  EXPECT_EQ(type.FindField("mood")->Get(fox).ToText(), "Wild");

  const auto seenByTheHost = fox.As<std::shared_ptr<ISObject>>();
  const Text written = R"({"a":1,"mood":2,"cubs":[{"a":7,"mood":1,"cubs":null}]})";
  EXPECT_EQ(LMJson::Serialize(fox), written);
  EXPECT_EQ(LMJson::Serialize(seenByTheHost), written);

  const auto container = std::make_shared<Lumora::Corla::Pellix>();
  container->Set(TypeOf<Lumora::Corla::IDestroyable>()).ToSingleInstance(seenByTheHost);
  container->Set(type).ToSingleInstance(seenByTheHost);
  EXPECT_EQ(container->Resolve(type), Value(seenByTheHost));
  EXPECT_THROW(container->Set(*guest.GetType("Mood")).ToSingleInstance(seenByTheHost), NotSupportedException);
  EXPECT_TRUE(console.Take().empty());
}

}  // namespace
}  // namespace Brannock
