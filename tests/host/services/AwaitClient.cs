using System;
using System.Collections;
using System.Threading;
using System.Threading.Tasks;
using Pivra;

class Later : IYieldableAndAwaitable {
  public event Action Complete;
  public bool IsDone { get; private set; }
  public void Finish() {
    IsDone = true;
    if (Complete != null) Complete();
  }
}

static class Client {
  static async Task<object> Await(IYieldableAndAwaitable answer, Engine.AsyncOperation load) {
    await TaskUtil.LateUpdate();
    await TaskUtil.Delay(0.5f, CancellationToken.None);
    await load;
    answer.Complete += () => load = null;
    return await answer;
  }
  static IEnumerator Wait(IYieldableAndAwaitable answer) {
    yield return answer.Yield();
  }
}
