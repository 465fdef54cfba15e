using System;
using Engine;
using Pivra;

public class Progress {
  public int coins;
}

/// Its name is made when it is first asked for, which is when the region is written.
public class Profile {
  public string Id {
    get {
      Save.IRegion region = Save.Regions["profile"];
      if (!region.Has("id")) region.StringValue["id"] = Guid.NewGuid().ToString();
      Save.Provider.Save();
      return region.StringValue["id"];
    }
    set {}
  }
}

/// Notes at the last moment what the child has done.
public class Manager : Component {
  protected override void OnCreate() => Owner.KeepAcrossLoads();
  protected override void OnPause(bool paused) => Save.Regions["moments"]["paused"] = paused;
  protected override void OnQuit() => Save.Regions["moments"]["quit"] = true;
  protected override int ExecutionOrder() => 1000;
}

static class Game {
  public static void Join() => Save.Regions["profile"].TValue<Profile>()["profile"] = new Profile();
  public static void Manage() => SceneObject.Create("Manager").AddComponent<Manager>();
  public static int Earn() {
    var one = Save.Regions["purse"].TValue<Progress>();
    var all = Save.Regions["purse"].TListValue<Progress>();
    Progress progress = one["one"] ?? new Progress();
    if (all["all"] != null) progress.coins = Math.Max(progress.coins, all["all"][0].coins);
    progress.coins += 10;
    one["one"] = progress;
    all["all"] = new[] { progress };
    return progress.coins;
  }
}
