using Pivra;

class SaveClient {
  static int Play(string subApp, byte[] picture) {
    var region = Save.Regions[subApp];
    region["opened"] = true;
    region.IntValue["level"] += 1;
    region.BytesValue["picture"] = picture;
    var friends = (System.Collections.Generic.List<string>)region.TListValue<string>()["friends"];
    Save.Provider.Save(true);
    return friends.Count + region.IntValue["level"];
  }
}
