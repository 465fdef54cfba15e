using Pivra;

class SaveClient {
  static int Play(string subApp, byte[] picture) {
    if (!FiDi.Exists(subApp, FiDi.PathType.PersistantPath)) return 0;
    var region = Save.Regions[subApp];
    region["opened"] = true;
    region.IntValue["level"] += 1;
    Save.IRegionProperty<byte[]> bytes = region.BytesValue;
    bytes["picture"] = picture;
    var friends = region.TListValue<string>()["friends"];
    Save.Provider.Save(true);
    return friends.Count + region.IntValue["level"];
  }
}
