using Engine;
using Pivra;

namespace Birds {
  /// <summary>Sings when it is touched, if its temper lets it: a shy bird waits until nobody sings, a bold one interrupts.
  /// </summary>
  public class Bird : Component, IPointerDownReceiver {
    public string song;
    public Aud.PlayPolicy temper;
    public int rank;  // birds of the temper Priority only give way to those with a smaller number

    public void OnPointerDown(PointerEventData data) {
      var options = new Aud.PlayOptions { PlayPolicy = temper, Priority = rank, MaxNumAllowed = 3 };
      bool sings = Aud.GetChannel("birds").Play(song, options).IsLoaded;
      if (sings) Tweens.ShakeScale(Transform, 0.5f, new Vector3(0.1f, 0.25f, 0));
      else Tweens.ShakeRotation(Transform, 0.5f, new Vector3(0, 0, 12));
    }
  }
}
