using System.Collections.Generic;
using Engine;
using Lumora.Nimbra.ChangeCloth;
using Pivra;

namespace Wardrobe {
  /// <summary>Dresses the bear in what is touched here. The bear wears the same the next time.</summary>
  public class Closet : Component {
    public Bear bear;

    static Save.IRegion Saved => Save.Provider.GetRegion("wardrobe");
    readonly Dictionary<string, Hanger> _worn = new Dictionary<string, Hanger>();  // by the part of the body

    protected override void OnStart() {
      foreach (Hanger hanger in Owner.GetComponentsInChildren<Hanger>()) {
        if (Saved.StringValue[hanger.cloth.BodyKey] == hanger.cloth.ClothName) PutOn(hanger);
      }
    }

    public void Change(Hanger hanger) {
      string part = hanger.cloth.BodyKey;
      _worn.TryGetValue(part, out Hanger old);
      if (old) TakeOff(old);
      if (old != hanger) PutOn(hanger);
      Saved.StringValue[part] = old == hanger ? "" : hanger.cloth.ClothName;
      bear.Wriggle();
    }

    void PutOn(Hanger hanger) {
      bear.PutOn(hanger.cloth);
      _worn[hanger.cloth.BodyKey] = hanger;
      hanger.Show(false);
    }
    void TakeOff(Hanger hanger) {
      bear.TakeOff(hanger.cloth);
      _worn.Remove(hanger.cloth.BodyKey);
      hanger.Show(true);
    }
  }
}
