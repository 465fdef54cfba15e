#include "host/hotcode/domains/shells.h"

#include "engine/math/color.h"
#include "engine/math/matrix.h"
#include "engine/math/shapes.h"
#include "host/hotcode/domains/domain_fixture.h"
#include "host/hotcode/domains/halv_exception.h"
#include "host/hotcode/domains/halv_exit_bin.h"
#include "host/hotcode/domains/halv_util.h"
#include "host/hotcode/domains/il_reflect_cache.h"

namespace Brannock {
namespace {

using namespace Engine;
using testing::ElementsAre;
using testing::HasSubstr;

constexpr const char* kShop = R"(
using System.Collections.Generic;
using Brannock;
using Engine;

class Shelf {
  protected int toys = 3;
  static string sign = "open";
  public int Toys => toys;
  string Assemble() => GetType().Name + toys;
  static string Assemble(int toys) => "static" + toys;
}
class Window : Shelf, ISObject {
  public Window() {}
  public Window(int toys) { this.toys = toys; }
  public bool Destroyed { get; private set; }
  public void Dispose() => Destroyed = true;
}
static class Shop {
  static string Ask(IDomainShell domain) {
    var window = domain.CreateInstance("Window", new object[] { 5 });
    var toys = ILReflectCache.GetProperty(window.Type, "Toys");
    var prices = new Dictionary<string, int>();
    int price = prices.Get("bear", 7);
    prices.Set("ball", price + 1);
    prices.Set("ball", price + 2);
    var visits = new Dictionary<ITypeShell, int> { { window.Type, 1 } };
    return $"{visits.ContainsKey(domain.GetType("Window"))} {toys.GetValue(window.Target)} {ILReflectCache.GetProperty(window.Type, "None") == null} " +
           $"{prices["bear"]} {prices["ball"]} {HalvUtil.CheckObjectDestroyed(window.Target)} {HalvMacro.IsAndroid}";
  }
  static object[] Measure(Vector2 a, Vector3 b, Vector4 c, Quaternion d, Color e, Rect f, Ray g, Plane h, Matrix4x4 i) =>
      new object[] {
        $"{a.y} {b.z} {c.w} {d.w} {e.a} {f.x} {f.height} {g.origin.x} {g.direction.y} {h.normal.z} {h.distance} " +
        $"{i.m10} {i.m01} {i.m33}", a, b, c, d, e, f, g, h, i };
  static int Complain(System.Action why, int customers) { why(); return customers; }
}
namespace Brannock {
  static class ExitBin { public static int dumps; static void Dump() => dumps++; }
})";

class Shells : public HotLayer {
 protected:
  HalvDomainPtr domain = HalvDomain::RegisterAppDomain("shop", CompileHot(kShop));
  IDomainShellPtr shell = domain->ILDomain();
};

TEST_F(Shells, FindMembersInTheClassAndItsBases) {
  const ITypeShellPtr window = shell->GetType("Window");
  EXPECT_EQ(shell->GetType("window"), nullptr);
  const IObjectShellPtr made = window->CreateInstance({5});
  EXPECT_EQ(ILReflectCache::Invoke(window, made, "Assemble"), Value("Window5"));
  EXPECT_EQ(ILReflectCache::Invoke(window, nullptr, "Assemble", {1}), Value("static1"));
  EXPECT_EQ(ILReflectCache::GetField(window, "toys")->Get(made->Target()), Value(5));
  EXPECT_EQ(ILReflectCache::GetField(window, "toys", true), nullptr);
  EXPECT_EQ(ILReflectCache::GetField(window, "sign", true)->Get({}), Value("open"));
  EXPECT_EQ(ILReflectCache::GetProperty(nullptr, "Toys"), nullptr);
  console.Take();
  EXPECT_EQ(ILReflectCache::Invoke(window, made, "assemble"), nullptr);
  EXPECT_THAT(console.Take(), ElementsAre("Error: Window has no method assemble with 0 parameters."));
  EXPECT_THROW(window->Invoke(nullptr, made->Target()), ArgumentNullException);
}

TEST_F(Shells, WrapHotObjectsAsTheHostGetsThem) {
  const IObjectShellPtr made = shell->CreateInstance("Window");
  const auto standIn = Hot::HostSide(made->Target()).As<std::shared_ptr<ISObject>>();
  const IObjectShellPtr wrapped = shell->Wrap(standIn);
  ASSERT_TRUE(wrapped);
  EXPECT_EQ(wrapped->Target(), made->Target());
  EXPECT_EQ(&wrapped->Type()->CLRType(), &made->Type()->CLRType());
  EXPECT_EQ(shell->Wrap(5), nullptr);
  EXPECT_EQ(shell->CreateInstance("Door"), nullptr);
  EXPECT_EQ(shell->GetTypes().Length(), shell->Raw()->LoadedTypes().size());
}

TEST_F(Shells, ServeHotCodeToo) {
  EXPECT_EQ(
      ILReflectCache::Invoke(shell->GetType("Shop"), nullptr, "Ask", {shell}), Value("True 5 True 7 9 False True"));
}

TEST_F(Shells, PassTheEnginesValuesAsTheyAre) {
  const Arguments given{
      Vector2{1, 2},
      Vector3{1, 2, 3},
      Vector4{1, 2, 3, 4},
      Quaternion{1, 2, 3, 5},
      Color{1, 2, 3, 6},
      Rect{7, 2, 3, 8},
      Ray{{9, 0, 0}, {0, 1, 0}},
      Plane{{0, 0, -1}, 10},
      Matrix4x4{1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13, 14, 15, 16}};
  const auto result = ILReflectCache::Invoke(shell->GetType("Shop"), nullptr, "Measure", given).As<Arguments>();
  EXPECT_EQ(result[0], Value("2 3 4 5 6 7 8 9 1 -1 10 2 5 16"));
  EXPECT_TRUE(std::ranges::equal(result.Span().subspan(1), given.Span()));
}

TEST_F(Shells, TellWhetherAnObjectIsDestroyed) {
  const IObjectShellPtr window = shell->CreateInstance("Window"), shelf = shell->CreateInstance("Shelf");
  const auto host = std::make_shared<SObjectInternal>();
  const auto isDestroyed = [](const Value& object) { return HalvUtil::CheckObjectDestroyed(object); };
  EXPECT_FALSE(isDestroyed(window) || isDestroyed(window->Target()) || isDestroyed(host));
  EXPECT_TRUE(isDestroyed(shelf) && isDestroyed(nullptr) && isDestroyed(5));
  host->Dispose();
  ILReflectCache::Invoke(window->Type(), window, "Dispose");
  EXPECT_TRUE(isDestroyed(window) && isDestroyed(host));

  const auto other = Hot::HostSide(shell->CreateInstance("Window")->Target()).As<std::shared_ptr<ISObject>>();
  EXPECT_FALSE(other->Destroyed());
  HalvDomain::UnRegisterAppDomain(domain);
  EXPECT_TRUE(other->Destroyed() && isDestroyed(other));
  other->Dispose();
}

TEST_F(Shells, DescribeFailuresOfHotCode) {
  Text text;
  const Action<> fail = [&] {
    const HalvException error("no bears", *shell->Raw(), std::make_shared<Exception>("sold out"));
    text = error.ToText();
  };
  ILReflectCache::Invoke(shell->GetType("Shop"), nullptr, "Complain", {fail, 2});
  EXPECT_THAT(text.String(), testing::StartsWith("no bears\nLocal Variables:\n"));
  EXPECT_THAT(
      text.String(), testing::AllOf(HasSubstr("customers = 2\n"), HasSubstr("Complain"), HasSubstr("sold out")));
}

TEST_F(Shells, AskForWhatHotCodeStillHolds) {
  const HalvExitBin bin(shell);
  bin.Dump();
  bin.CheckDestroyed();
  EXPECT_EQ(ILReflectCache::GetField(bin.Type(), "dumps", true)->Get({}), Value(1));
}

}  // namespace
}  // namespace Brannock
