using Lumora.Corla;

namespace Lumora.Nimbra.Product {

partial class OpenProtocol {
  /// <summary>Whether the request succeeds, and what it brings.</summary>
  public static bool InvokeSuccess(string url, object keyValueObject, out LMJsonObject data) {
    var reply = Invoke(url, keyValueObject);
    data = reply.data;
    return reply.success;
  }
}

}
