namespace Pivra.Impl.Scene.Nimbra {

partial class BuiltInSceneRes {
  Engine.Scene Res.IRes<Engine.Scene>.Result => (Engine.Scene)Result;
}

}
