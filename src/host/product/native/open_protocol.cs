using Lumora.Corla;

namespace Lumora.Nimbra.Product {

partial class OpenProtocol {
  /// <summary>Whether the request succeeds, and what it brings.</summary>
  public static (bool ok, LMJsonObject data) Invoke(string url, object keyValueObject) {
    var reply = FormerInvoke(url, keyValueObject);
    return (reply.success, reply.data);
  }
  public static bool InvokeSuccess(string url, object keyValueObject, out LMJsonObject data) {
    bool ok;
    (ok, data) = Invoke(url, keyValueObject);
    return ok;
  }
}

}
