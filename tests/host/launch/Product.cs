using System;
using System.Collections.Generic;
using Engine;
using Lumora.Corla;
using Lumora.Nimbra.Product;

static class Play {
  static void Hear(LMJsonObject data) => Console.Write("heard " + data.AsString() + "; ");

  public static void Talk() {
    LegacyFunctions.SetKeyChain("key", "hidden");
    Console.Write(LegacyFunctions.GetKeyChain("key") + "; ");
    var (ok, data) = OpenProtocol.Invoke("base/getKeyChain", new { key = "key" });
    Console.Write(ok + " " + data.AsString() + "; ");
    if (OpenProtocol.InvokeSuccess("base/getKeyChain", new { key = "key" }, out data)) Console.Write(data.AsString() + "; ");
    Console.Write(LegacyFunctions.CallStatic<bool>("existsApk", new object[] { "x" }) + "; ");
    try {
      LegacyFunctions.CallStatic("ugPay", new object[] { 6, 60, 2 });
    } catch (NativeException) {
      Console.Write("no floats; ");
    }
    Analytics.UGame.Pay(6, UGameAnalytics.UGamePaySource.Paypal, 60);
    Analytics.Orvane.Record("saved", new { stars = 3 });
    NativeCallbackInterface.RegisterHandler("LoginCallback", Hear);
  }

  public static void AskParent() {
    ParentVerification.Show(ParentVerification.Type.KidVerify,
      () => Console.Write("passed; "), () => Console.Write("not passed; "));
    ParentVerification.Show(ParentVerification.Type.KidVerify, null, () => Console.Write("one at a time; "));
  }

  public static void Watch() {
    Ads.RewardVideo.ShowVideoAD("scene", granted => Console.Write("reward " + granted + "; "),
      () => Console.Write("closed; "), true, true);
  }
}
