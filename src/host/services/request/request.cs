using Lumora.Corla;

namespace Pivra {

partial class Request {
  /// <summary>The response to a request whose answer is a <c>T</c>.</summary>
  public interface IResponse<T> : IResponse {
    /// <summary>The answer, or none after a failure.</summary>
    T Result { get; }
  }
  partial interface ITextResponse : IResponse<string> {}
  partial interface IJsonResponse : IResponse<LMJsonObject> {}

  /// <summary>Asks the native shell. Gives whether that succeeds, and the answer's data.</summary>
  public static (bool success, LMJsonObject data) OpenProtocol(string protocol, object keyValueObject = null) {
    var reply = FormerOpenProtocol(protocol, keyValueObject);
    return (reply.success, reply.data);
  }
}

}
