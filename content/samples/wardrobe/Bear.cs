using Engine;
using Lumora.Nimbra.ChangeCloth;
using Pivra;

namespace Wardrobe {
  /// <summary>A little bear that is still in its pyjamas. The files beside "bear/moves.asset" say how it moves.</summary>
  public class Bear : Component, IPointerDownReceiver {
    Animator Moves => Owner.GetComponent<Animator>();
    ChangeClothesRole Role => Owner.GetComponent<ChangeClothesRole>();

    public void PutOn(PartCloth cloth) {
      Role.AddCloth(cloth);
      Role.ChangeCloth(cloth.ClothName, cloth.BodyKey, new ChangeClothesOption { Ani = Moves });
    }
    public void TakeOff(PartCloth cloth) => Role.ClearCloth(cloth.BodyKey);

    public void Wriggle() => Do("Wriggle", "pop");
    public void Cheer() => Do("Cheer", "chime");
    public void Eat() => Do("Eat", "munch");
    public void Walk() => Do("Walk", "steps");
    void Do(string move, string sound) {
      Moves.Play(move);
      Aud.GetChannel("bear").Play("sounds/" + sound + ".wav", Aud.PlayPolicy.Interrupt);
    }

    public void OnPointerDown(PointerEventData finger) => Wriggle();  // it is ticklish
  }
}
