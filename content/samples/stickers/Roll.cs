using System.Collections.Generic;
using Engine;
using Lumora.Nimbra.Interaction;

namespace Stickers {
  /// <summary>The stickers of the list.</summary>
  public class Roll : ScrollDataSourceBase {
    public List<Sprite> pictures;

    public override int DataLength => pictures.Count;

    public override void SetData(SceneObject row, int index) => row.FindChild("Picture").GetComponent<Image>().Sprite = pictures[index];
  }
}
