using System.Threading.Tasks;
using Engine;
using Lumora.Nimbra.Effects;
using Pivra;

class Bath : Component {
  public EffectHolder drain;

  protected override void OnStart() {
    EffectManager.Init(Res.GetManager("App"));
    EffectManager.ShowHolders("Foam", Owner);
    EffectManager.PlayHolders("Foam", null);
    foreach (EffectIdentity foam in EffectManager.GetIdentities("Foam", Owner)) foam.OnWillDestroy += Say;
    foreach (EffectIdentity each in EffectManager.GetIdentities(Owner)) EffectManager.PlayEffect(each);
    drain.Address = "effects/whirl";
    drain.SetAddress(drain.Address + "2");
    drain.Play();
  }

  public async Task Splash() {
    Transform splash = await EffectManager.LoadAsync("effects/splash", Transform);
    EffectIdentity.TransformInfo place = splash?.Owner.GetComponent<EffectIdentity>().GetTransformInfo("left");
    if (place != null) splash.LocalPosition = place.localPosition;
    EffectManager.StopIdentitiesForParticle("effects/splash", Owner, true, ParticleStop.StopEmitting);
    EffectManager.DestoryHolders("Foam", Owner);
    EffectManager.ClearUp();
  }

  static void Say(SceneObject effect) => System.Console.WriteLine(effect.Name);
}
