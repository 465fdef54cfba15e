using App.Main;
using Engine;
using Pivra;

namespace Storybook {
  /// <summary>Is ticklish. Its eyes follow the finger by themselves: see the scene.</summary>
  public class Owl : Component, IPointerDownReceiver {
    public void OnPointerDown(PointerEventData data) {
      Owner.PlayScale(scale: 1.08f);
      Aud.GetChannel("owl").Play("sounds/owl.wav");
    }
  }
}
