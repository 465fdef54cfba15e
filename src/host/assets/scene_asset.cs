using Pivra;

namespace Lumora.Nimbra.Assets {

partial class SceneAsset {
  Engine.Scene Res.IRes<Engine.Scene>.Result => Scene;
}

}
