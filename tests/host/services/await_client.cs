using System.Collections;
using System.Threading;
using System.Threading.Tasks;
using Pivra;

static class Client {
  static async Task<object> Await(IYieldableAndAwaitable answer, Engine.AsyncOperation load) {
    await TaskUtil.LateUpdate();
    await TaskUtil.Delay(0.5f, CancellationToken.None);
    await load;
    return await answer;
  }
  static IEnumerator Wait(IYieldableAndAwaitable answer) {
    yield return answer.Yield();
  }
}
