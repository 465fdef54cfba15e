#include "host/diagnostics/automation/vantor_manager.h"

#include "engine/application/app.h"
#include "engine/core/numbers.h"
#include "engine/drawing/light.h"
#include "engine/drawing/renderer.h"
#include "engine/files/base64.h"
#include "engine/files/temporary_folder.h"
#include "engine/pictures/picture.h"
#include "engine/scene/world.h"
#include "engine/tasks/manual_clock.h"
#include "engine/ui/controls.h"
#include "engine/ui/event_system.h"
#include "host/base/json/lm_json.h"
#include "host/diagnostics/automation/air_test.h"
#include "host/diagnostics/cheats/bootstrapper.h"
#include "host/services/cheat/entry.h"
#include "peer.h"
#include "support/console_log.h"
#include "support/own_network.h"
#include "support/pixels.h"
#include "support/test_device.h"

namespace Vantor {
namespace {

using namespace Engine;
using namespace Lumora::Corla;
using ::App::Main::AirTest;
using Pivra::Cheat;
using TcpServer::SimpleProtocolFilter;
using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;

class Automation : public World {
 protected:
  Automation() {
    ConsoleLog::Register();
    Screen::SetSize(200, 100);
    camera->orthographic = true;
    camera->background = {0, 0, 1, 1};
    camera->GetTransform()->SetPosition({0, 0, -10});
    manager = SceneObject::Create("[VantorManager]")->AddComponent<VantorManager>();
  }

  /// The text of a reply's result, or of its error's beginning.
  std::string Ask(std::string_view method, std::string_view params = "[]") {
    const Text reply = manager->HandleMessage(fmt::format(R"({{"method":"{}","params":{},"id":7}})", method, params));
    constexpr std::string_view kBegin = R"({"jsonrpc":"2.0","id":7,"result":)";
    const std::string_view text = reply;
    return std::string(text.starts_with(kBegin) ? text.substr(kBegin.size(), text.size() - kBegin.size() - 1) : text);
  }
  /// What a dump says of the first node with this name, with rounded numbers; empty when it has none.
  std::string Find(std::string_view name, bool onlyVisible = true) {
    const std::string dump = Ask("Dump", onlyVisible ? "[]" : "[false]");
    const size_t start = dump.find(fmt::format(R"("payload":{{"name":"{}",)", name));
    if (start == dump.npos) return "";
    std::string_view rest = std::string_view(dump).substr(start, dump.find("size2", start) + 30 - start);
    std::string found;
    while (!rest.empty()) {
      const size_t end = std::isdigit(rest[0]) ? std::min(rest.find_first_not_of("0123456789.E-"), rest.size()) : 1;
      found += std::isdigit(rest[0]) ? fmt::format("{:.4g}", Numbers::ParseDouble(rest.substr(0, end)))
                                     : rest.substr(0, end);
      rest.remove_prefix(end);
    }
    return found;
  }
  static Ref<SceneObject> AddSprite(const char* name, const Vector3& position) {
    Ref<SceneObject> object = SceneObject::Create(name);
    object->GetTransform()->SetPosition(position);
    object->AddComponent<SpriteRenderer>()->sprite = Sprite::Create(PictureOf({1, 0, 0, 1}, 100, 100));
    return object;
  }

  TemporaryFolder folder;
  std::shared_ptr<TestDevice> device = TestDevice::Install();
  Ref<Camera> camera = SceneObject::Create("Camera")->AddComponent<Camera>();
  Ref<VantorManager> manager;
};

TEST_F(Automation, ADumpTellsWhereThingsAreNow) {
  const Ref<SceneObject> boat = AddSprite("Boat", {0, 0, 0});
  Frame::Step(0);
  EXPECT_THAT(Find("Boat"),
              HasSubstr(R"("visible":true,"pos":[0.5,0.5],"size":[0.05,0.1],"scale":[1,1],"anchorPoint":[0.5,0.5])"));
  boat->GetTransform()->SetPosition({5, 2.5f, 0});  // the picture is 20 units wide and 10 high
  EXPECT_THAT(Find("Boat"), HasSubstr(R"("pos":[0.75,0.25])"));

  const Ref<Camera> half = SceneObject::Create("Half")->AddComponent<Camera>();
  half->CopySettings(camera);
  half->isMain = false;
  half->viewport = {0, 0, 0.5f, 1};
  half->GetTransform()->SetPosition({0, 0, -10});
  half->SetAspect(2);
  EXPECT_THAT(Find("Boat"), HasSubstr(R"("pos":[0.375,0.25])")) << "the main camera comes last";
  EXPECT_THAT(Find("Boat"), HasSubstr(R"("pos2":[0.75,0.25],"size2":[0.05,0.1])"));
}

TEST_F(Automation, ADumpKnowsTheKindsOfCanvases) {
  struct Case {
    CanvasMode mode;
    float scale;
    const char* expected;
  };
  for (const auto& [mode, scale, expected] :
       {Case{CanvasMode::Overlay, 2, R"("pos":[0.3,0.3],"size":[0.2,0.2])"},
        Case{CanvasMode::BeforeCamera, 2, R"("pos":[0.3,0.3],"size":[0.2,0.2])"},
        Case{CanvasMode::World, 1, R"("pos":[0.75,0.25],"size":[0.1,0.2])"}}) {
    const Ref<Canvas> canvas = SceneObject::Create("Canvas")->AddComponent<Canvas>();
    canvas->camera = camera;
    canvas->SetMode(mode);
    canvas->SetScaleFactor(scale);
    const Ref<Label> label = SceneObject::Create("Title")->AddComponent<Label>();
    label->SetText("水");
    const Ref<UiTransform> place = label->GetRectangle();
    label->Owner()->SetParent(canvas->Owner(), false);
    place->SetAnchors({0, 1}, {0, 1});
    place->SetPivot({0, 1});
    place->SetSizeDelta({20, 10});
    place->SetAnchoredPosition({20, -10});
    if (mode == CanvasMode::World) {
      canvas->GetTransform().As<UiTransform>()->SetSizeDelta({200, 50});
      canvas->GetTransform()->SetLocalScale({0.1f, 0.1f, 0.1f});
      place->SetPosition({5, 2.5f, 0});
    }
    const std::string found = Find("Title");
    EXPECT_THAT(found, HasSubstr(expected)) << static_cast<int>(mode);
    EXPECT_THAT(found, HasSubstr(R"("anchorPoint":[0,0])"));
    EXPECT_THAT(found, HasSubstr(R"("text":"\u6c34","pos2":[],"size2":[])"));
    DestroyNow(canvas->Owner());
  }
}

TEST_F(Automation, ADumpLeavesOutWhatNobodySees) {
  const Ref<SceneObject> hidden = SceneObject::Create("Hidden"), lamp = SceneObject::Create("Lamp");
  hidden->SetActive(false);
  lamp->AddComponent<Light>();
  for (const char* name : {"{Pivra}", "song.ogg", "EventSystem", "[Half"}) SceneObject::Create(name);
  const Ref<SceneObject> behind = SceneObject::Create("Behind"), below = SceneObject::Create("Below");
  below->SetParent(behind);
  camera->isMain = false;
  camera->layers = 1;
  below->layer = 3;
  for (const auto& [name, isIn, isInWhole] :
       {std::tuple("Hidden", false, true),
        {"Lamp", false, true},
        {"Behind", true, true},
        {"Below", false, false},
        {"{Pivra}", false, false},
        {"song.ogg", false, false},
        {"EventSystem", false, false},
        {"[Half", true, true},
        {"[VantorManager]", false, false}}) {
    EXPECT_EQ(!Find(name).empty(), isIn) << name;
    EXPECT_EQ(!Find(name, false).empty(), isInWhole) << name;
  }
  SceneObject::Create("Child")->SetParent(hidden);
  EXPECT_NE(Find("Hidden"), "") << "it has something below";
}

TEST_F(Automation, AScreenshotShowsTheScreen) {
  auto middle = [this] {
    Frame::Step(0);
    const LMJsonObjectPtr result = LMJson::Deserialize(Ask("Screenshot"));
    EXPECT_EQ(result->AsList()->at(1)->AsString(), "jpg");
    Picture picture;
    EXPECT_TRUE(picture.Decode(Base64::Decode(result->AsList()->at(0)->AsString()).Span()));
    EXPECT_EQ(Ask("GetScreenSize"), fmt::format("[{}.0,{}.0]", picture.width, picture.height));
    return picture.pixels.at(100 * 50 + 100);
  };
  EXPECT_GT(middle().b, 200);
  AddSprite("Flag", {0, 2.5f, 0})->GetTransform()->SetLocalScale({10, 5, 1});
  EXPECT_GT(middle().r, 200);
}

TEST_F(Automation, MethodsAnswer) {
  const Ref<InputField> field = SceneObject::Create("Name")->AddComponent<InputField>();
  const std::string id = std::to_string(field->Owner()->InstanceId()),
                    other = std::to_string(camera->Owner()->InstanceId());
  EXPECT_EQ(Ask("SetText", "[" + id + R"(, "Ana"])"), "true");
  EXPECT_EQ(field->GetText(), "Ana");
  EXPECT_EQ(Ask("SetText", "[" + other + R"(, "Ana"])"), "false");
  EXPECT_EQ(Ask("SetText", R"([0, "Ana"])"), "false");
  EXPECT_EQ(Ask("GetSDKVersion", "[1, 2]"), "6");
  EXPECT_THAT(Ask("GetDebugProfilingData"), HasSubstr(R"({"dump":0,"screenshot":0,"handleRpcRequest":)"));

  EXPECT_EQ(Ask("SendCommand", R"([["group", "name"]])"), "false") << "nobody listens";
  std::vector<Text> heard;
  manager->OnCommandReceived += [&](const Text& group, const Text& name, const Text& argument) {
    heard.insert(heard.end(), {group, name, argument});
  };
  EXPECT_EQ(Ask("SendCommand", R"([["group"]])"), "false");
  EXPECT_EQ(Ask("SendCommand", R"([["group", "name"]])"), "true");
  EXPECT_EQ(Ask("SendCommand", R"([["group", "name", "value", "more"]])"), "true");
  EXPECT_THAT(heard, ElementsAre("group", "name", Text(), "group", "name", "value"));

  for (const auto& [method, params] :
       {std::pair("Fly", "[]"),
        {"SendCommand", "[]"},
        {"SendCommand", "[5]"},
        {"SetText", "[]"},
        {"SetText", R"(["x", "y"])"},
        {"Dump", R"(["x"])"}}) {
    EXPECT_THAT(Ask(method, params), HasSubstr(R"("id":7,"error":{"code":1,"message":"System.)")) << method << params;
  }
  EXPECT_THAT(manager->HandleMessage(R"({"method":"Dump"})").String(), HasSubstr(R"("id":null,"error":)"));
  for (const char* message : {"", "7", "[]", "{", R"({"id":1})", R"({"method":"Dump","params":7})"}) {
    EXPECT_EQ(manager->HandleMessage(message), nullptr) << message;
  }
}

TEST_F(Automation, CommandsReachTheCheats) {
  Pivra::Bootstrapper::AddBootstrapper("Cheat", std::make_shared<Pivra::Impl::Cheat::Bootstrapper>());
  Engine::App::Configure({.data = folder.Path()});
  Destroy(manager->Owner());
  AirTest::Initialize(false);
  manager = SceneObject::Find("[VantorManager]")->GetComponent<VantorManager>();
  AirTest::Initialize(false);
  EXPECT_EQ(manager, SceneObject::Find("[VantorManager]")->GetComponent<VantorManager>());

  int pressed = 0;
  const auto button = Cheat::Entry::Button("Drain", [&] { ++pressed; });
  const auto text = Cheat::Entry::StringField("Name", "Ana"), number = Cheat::Entry::IntField("Depth", 5);
  Cheat::GetGroup("Water")->AddCheats({button, text, number});
  for (const char* command : {R"(["Water", "drain"])", R"(["Water", "Drain", ""])", R"(["Water", "Name", "Ben"])",
                              R"(["Water", "Depth", "7"])"}) {
    EXPECT_EQ(Ask("SendCommand", fmt::format("[{}]", command)), "true");
  }
  EXPECT_EQ(pressed, 2);
  EXPECT_EQ(text->Value(), "Ben");
  EXPECT_EQ(number->Value(), 5);

  AirTest::Initialize(true);
  EXPECT_FALSE(manager);
  manager = SceneObject::Find("[VantorManager]")->GetComponent<VantorManager>();
  EXPECT_EQ(Ask("SendCommand", R"([["Water", "Drain"]])"), "true");
  EXPECT_EQ(pressed, 3);
}

/// With a network of its own, where nobody else uses the ports.
class AutomationPorts : public Automation {
 protected:
  void SetUp() override {
    if (!EnterOwnNetwork()) GTEST_SKIP() << "It needs the right to a network of its own.";
  }
  std::vector<std::string> StepFor(int seconds) {
    for (int i = 0; i < seconds * 10; ++i) Frame::Step(0.1f);
    return console.Take();
  }

  ManualClock clock;
};

TEST_F(AutomationPorts, RequestsAreAnsweredInTheNextFrame) {
  EXPECT_THAT(StepFor(1), Contains("Info: VantorManager: [Vantor]Tcp server started and listening at 5001"));
  Peer tool(5001), other(5001);
  other.Reset();
  const std::string version = SimpleProtocolFilter::Pack(R"({"method":"GetSDKVersion","id":"a"})");
  tool.Send(version.substr(0, 9));
  tool.Send(version.substr(9) + SimpleProtocolFilter::Pack("nonsense") + version);
  std::atomic<int> answers = 0;
  std::jthread reader([&] {
    for (; answers < 2; ++answers) EXPECT_EQ(tool.ReceiveMessage(), R"({"jsonrpc":"2.0","id":"a","result":6})");
  });
  while (answers < 2) Frame::Step(0.01f);
}

TEST_F(AutomationPorts, ThePortMayBeInUse) {
  std::vector<std::unique_ptr<TcpServer::AsyncTcpServer>> others;
  for (int port = 5001; port <= 5005; ++port) {
    others.push_back(std::make_unique<TcpServer::AsyncTcpServer>(port));
    others.back()->Start(1);
  }
  EXPECT_THAT(StepFor(6), Contains("Error: VantorManager: [Vantor] Unable to find an unused port from 5001 to 5006"));
  others.pop_back();
  SceneObject::Create("Second")->AddComponent<VantorManager>();
  EXPECT_THAT(StepFor(5), Contains("Info: VantorManager: [Vantor]Tcp server started and listening at 5005"));
}

}  // namespace
}  // namespace Vantor
