using System;
using System.Collections.Concurrent;
using System.Collections.Generic;
using System.Diagnostics;
using System.Linq;
using System.Runtime.CompilerServices;
using System.Runtime.Remoting.Messaging;
using System.Threading;
using System.Threading.Tasks;

/// They run on the main thread, and no frame loop does.
static class Tasks {
  static async Task Note(Task awaited, List<string> log, string name) {
    await awaited;
    log.Add(name);
  }

  static async Task<int> Fail(string message) {
    await Task.Yield();
    throw new FormatException(message);
  }

  public static void WaitersGoOnInsideTheCompletingCallInTheirOrder() {
    var log = new List<string>();
    var source = new TaskCompletionSource<int>();
    Note(Task.CompletedTask, log, "ready");
    Note(source.Task, log, "A");
    Note(source.Task, log, "B");
    log.Add("set");
    source.SetResult(1);
    log.Add("after");
    Check.Items("ready, set, A, B, after", log);
    Check.Throws<InvalidOperationException>(() => source.SetResult(2));
    Check.Equal(1, source.Task.Result);
  }

  static async Task<int> Where(Task task, bool comesBack) {
    await task.ConfigureAwait(comesBack);
    return Thread.CurrentThread.ManagedThreadId;
  }

  public static void CompletionElsewhereComesBackToTheMainThread() {
    var source = new TaskCompletionSource<int>();
    Task<int> back = Where(source.Task, true), away = Where(source.Task, false);
    var worker = new Thread(() => source.SetResult(0));
    worker.Start();
    while (worker.IsAlive) {}
    Check.True(!back.IsCompleted && away.IsCompleted);
    Check.Equal(1, back.Result);
    Check.Equal(worker.ManagedThreadId, away.Result);
  }

  public static void LongChainsDontOverflowTheStack() {
    Func<Task<int>, Task<int>> next = async before => await before + 1;
    var source = new TaskCompletionSource<int>();
    Task<int> last = source.Task;
    Task all = last;
    for (int i = 0; i < 20000; i++) {
      last = next(last);
      all = Task.WhenAll(all);
    }
    source.SetResult(0);
    Check.Equal(20000, last.Result);
    all.Wait();
  }

  /// A busy machine may stall between any two lines, so of each delay only the bounds of its time are known.
  public static void DelaysThatAreDueFireInTheOrderOfTheirTimes() {
    int[] delays = { 120, 30, 90, 30, 60 };
    double[] earliest = new double[5], latest = new double[5];
    var order = new List<string>();
    var watch = Stopwatch.StartNew();
    Task[] tasks = delays.Select((delay, i) => {
      earliest[i] = watch.Elapsed.TotalMilliseconds + delay;
      Task noted = Note(Task.Delay(delay), order, "" + i);
      latest[i] = watch.Elapsed.TotalMilliseconds + delay;
      return noted;
    }).ToArray();
    Thread.Sleep(130);
    Task.WaitAll(tasks);
    for (int i = 1; i < 5; i++) Check.True(earliest[int.Parse(order[i - 1])] <= latest[int.Parse(order[i])]);
  }

  public static void AwaitThrowsTheFirstErrorAndWaitAllOfThem() {
    Task<int[]> all = Task.WhenAll(Fail("a"), Task.FromResult(1), Fail("b"));
    var first = Check.Throws<FormatException>(() => all.GetAwaiter().GetResult());
    Check.Equal("a", first.Message);
    Check.True(first.StackTrace.Contains("Fail") && !first.StackTrace.Contains("Kernel"));
    Check.Items("a, b", Check.Throws<AggregateException>(all.Wait).InnerExceptions.Select(error => error.Message));
    Check.Equal(TaskStatus.Faulted, all.Status);

    var nested = new AggregateException(all.Exception, new TimeoutException("c")).Flatten();
    Check.Items("c, a, b", nested.InnerExceptions.Select(error => error.Message));
    var rest = Check.Throws<AggregateException>(() => nested.Handle(error => error is FormatException));
    Check.Equal("c", rest.InnerExceptions.Single().Message);
  }

  public static void CancellationEndsWaitsAndTasks() {
    var log = new List<int>();
    var source = new CancellationTokenSource();
    var linked = CancellationTokenSource.CreateLinkedTokenSource(source.Token, CancellationToken.None);
    linked.Token.Register(() => log.Add(1));
    linked.Token.Register(() => log.Add(2)).Dispose();
    linked.Token.Register(() => log.Add(3));
    Task delay = Task.Delay(-1, linked.Token), waiting = Note(delay, null, "");
    source.Cancel();
    linked.Token.Register(() => log.Add(4));
    Check.Items("3, 1, 4", log);
    Check.True(delay.IsCanceled && waiting.IsCanceled && waiting.Exception == null);
    Check.Equal(linked.Token, Check.Throws<TaskCanceledException>(waiting.GetAwaiter().GetResult).CancellationToken);
    Check.True(Check.Throws<AggregateException>(waiting.Wait).InnerException is TaskCanceledException);
    Check.True(Task.Run(() => log.Clear(), source.Token).IsCanceled);

    CancellationToken timed = new CancellationTokenSource(50).Token;
    Action spin = () => {
      while (true) timed.ThrowIfCancellationRequested();
    };
    Task own = Task.Run(spin, timed), foreign = Task.Run(spin);
    Check.Throws<OperationCanceledException>(() => new TaskCompletionSource<int>().Task.Wait(timed));
    Check.Throws<AggregateException>(() => Task.WaitAll(own, foreign));
    Check.True(own.IsCanceled && foreign.IsFaulted);
  }

  public static void ContinuationsRunByTheirOptions() {
    Task<int> failed = Fail("x");
    Task<string> onError = failed.ContinueWith(
        task => task.Exception.InnerException.Message, TaskContinuationOptions.OnlyOnFaulted);
    Task onSuccess = failed.ContinueWith(task => {}, TaskContinuationOptions.OnlyOnRanToCompletion);
    Check.Equal("x", onError.Result);
    Check.Equal(TaskStatus.Canceled, onSuccess.ContinueWith(task => task.Status).Result);

    var cold = new Task<int>(state => (int)state + 1, 20);
    Task<int> doubled = cold.ContinueWith(task => Task.Run(() => task.Result * 2)).Unwrap();
    Check.Equal(TaskStatus.Created, cold.Status);
    cold.Start();
    Check.Equal(42, doubled.Result);
    Check.Throws<InvalidOperationException>(cold.Start);

    bool isChildDone = false;
    Task.Factory.StartNew(() => {
      Task.Factory.StartNew(() => {
        Thread.Sleep(20);
        isChildDone = true;
      }, TaskCreationOptions.AttachedToParent);
    }).Wait();
    Check.True(isChildDone);
  }

  public static void NoWaiterRunsInsideACompletionThatForbidsIt() {
    var source = new TaskCompletionSource<int>(TaskCreationOptions.RunContinuationsAsynchronously);
    int completer = Thread.CurrentThread.ManagedThreadId;
    bool isCompleting = false;
    Func<Task, bool> runsInside = task => isCompleting && Thread.CurrentThread.ManagedThreadId == completer;
    Task[] awaited = {source.Task, Task.WhenAll(source.Task), Task.WhenAny(source.Task)};
    Task<bool>[] after = Array.ConvertAll(
        awaited, task => task.ContinueWith(runsInside, TaskContinuationOptions.ExecuteSynchronously));
    isCompleting = true;
    source.SetResult(1);
    isCompleting = false;
    Check.Items("False, False, False", Task.WhenAll(after).Result);
  }

  public static void ExclusiveTasksRunAlone() {
    var pair = new ConcurrentExclusiveSchedulerPair();
    const int writer = 100;
    int running = 0, clashes = 0;
    Func<bool, Task> start = isWriter => Task.Factory.StartNew(() => {
      int now = Interlocked.Add(ref running, isWriter ? writer : 1);
      if (now > writer) clashes++;
      Thread.Sleep(1);
      Interlocked.Add(ref running, isWriter ? -writer : -1);
    }, CancellationToken.None, 0, isWriter ? pair.ExclusiveScheduler : pair.ConcurrentScheduler);
    Task.WaitAll(Enumerable.Range(0, 20).Select(i => start(i % 3 == 0)).ToArray());
    Check.Equal(0, clashes);
    pair.Complete();
    pair.Completion.Wait();
    Check.Throws<InvalidOperationException>(() => start(true));
  }

  public static void WhenAnyGivesTheFirst() {
    Task never = Task.Delay(-1), soon = Task.Delay(5);
    Check.Equal(soon, Task.WhenAny(never, soon).Result);
    Check.Equal(1, Task.WaitAny(never, soon));
    Check.Equal(-1, Task.WaitAny(new[] { never }, 5));
    Check.True(!never.Wait(5));
  }

  sealed class Step : INotifyCompletion {
    public Action Next;
    public bool IsCompleted => false;
    public Step GetAwaiter() => this;
    public int GetResult() => 7;
    public void OnCompleted(Action continuation) => Next = continuation;
  }

  sealed class Machine : IAsyncStateMachine {
    public AsyncTaskMethodBuilder<int> Builder = AsyncTaskMethodBuilder<int>.Create();
    public Step Step;
    int _moves;

    public void SetStateMachine(IAsyncStateMachine machine) {}

    public void MoveNext() {
      Machine self = this;
      if (++_moves < 3) Builder.AwaitOnCompleted(ref Step, ref self);
      else Builder.SetResult(_moves);
    }
  }

  public static void MachinesOfBothFormsKeepTheirStateAcrossOwnAwaiters() {
    var step = new Step();
    Func<Task<int>> add = async () => await step + await step + await new ValueTask<int>(1);
    Task<int> sum = add();
    step.Next();
    step.Next();
    Check.Equal(15, sum.Result);

    var machine = new Machine { Step = step };
    machine.Builder.Start(ref machine);
    step.Next();
    step.Next();
    Check.Equal(3, machine.Builder.Task.Result);
  }

  public static void SemaphoreLetsAwaitersInOneByOne() {
    var gate = new SemaphoreSlim(0, 2);
    var source = new CancellationTokenSource();
    Task canceled = gate.WaitAsync(source.Token), first = gate.WaitAsync(), second = gate.WaitAsync();
    Check.True(!gate.WaitAsync(5).Result);
    source.Cancel();
    gate.Release();
    Check.True(canceled.IsCanceled && first.IsCompleted && !second.IsCompleted);
    gate.Release(2);
    Check.Equal(1, gate.CurrentCount);
    Check.Throws<SemaphoreFullException>(() => gate.Release(2));
  }

  sealed class Loop : SynchronizationContext {
    public readonly BlockingCollection<Action> Posted = new BlockingCollection<Action>();
    public override void Post(SendOrPostCallback callback, object state) => Posted.Add(() => callback(state));
  }

  sealed class Turns : TaskScheduler {
    public readonly BlockingCollection<Action> Posted = new BlockingCollection<Action>();
    protected override void QueueTask(Task task) => Posted.Add(() => TryExecuteTask(task));
    protected override bool TryExecuteTaskInline(Task task, bool wasQueued) => false;
    protected override IEnumerable<Task> GetScheduledTasks() => null;
  }

  static async Task<string> Wander(Func<bool> isHome) {
    var seen = new List<bool>();
    await Task.Yield();
    seen.Add(isHome());
    await Task.Delay(1);
    seen.Add(isHome());
    seen.Add(await Task.Run(isHome));
    seen.Add(await Task.Factory.StartNew(isHome));
    var source = new TaskCompletionSource<int>();
    Func<Task<bool>> away = async () => await source.Task.ConfigureAwait(false) == 0 && isHome();
    Task<bool> left = away();
    source.SetResult(0);
    seen.Add(await left);
    return string.Join(" ", seen);
  }

  static string Drive(BlockingCollection<Action> posted, Task<string> task) {
    task.ContinueWith(_ => posted.Add(() => {}), TaskScheduler.Default);
    while (!task.IsCompleted) posted.Take()();
    return task.Result;
  }

  public static void AwaitsComeBackToAGuestsContextOrScheduler() {
    var loop = new Loop();
    SynchronizationContext.SetSynchronizationContext(loop);
    Check.Equal("True True False False False",
                Drive(loop.Posted, Wander(() => SynchronizationContext.Current == loop)));
    SynchronizationContext.SetSynchronizationContext(null);

    var turns = new Turns();
    Task<string> task = new TaskFactory(turns).StartNew(() => Wander(() => TaskScheduler.Current == turns)).Unwrap();
    Check.Equal("True True False True False", Drive(turns.Posted, task));
  }

  public static void AsyncLocalsFlowDownAndNeverUp() {
    var local = new AsyncLocal<int> { Value = 1 };
    Func<int, Task<int>> add = async more => {
      local.Value += more;
      await Task.Delay(1);
      return await Task.Run(() => local.Value++) + local.Value;
    };
    Task<int[]> both = Task.WhenAll(add(10), add(20));
    Check.Items("22, 42", both.Result);
    Check.Equal(1, local.Value);
  }

  public static void ProgressIsReportedOnTheMainThread() {
    var seen = new List<int>();
    IProgress<int> progress = new Progress<int>(value => seen.Add(value * Environment.CurrentManagedThreadId));
    Func<Task> work = async () => {
      await Task.Run(() => Array.ForEach(new[] { 1, 2, 3 }, progress.Report));
      await Task.Yield();
    };
    work().Wait();
    Check.Items("1, 2, 3", seen);
  }

  public static void ParallelLoopsTakeAScheduler() {
    int sum = 0;
    var options = new ParallelOptions { TaskScheduler = TaskScheduler.Default };
    Parallel.For(0, 10, options, i => Interlocked.Add(ref sum, i));
    Check.Equal(45, sum);
  }

  public static void CallContextsFlowLikeAsyncLocals() {
    CallContext.LogicalSetData("a", 1);
    Check.Equal((object)1, Task.Run(() => CallContext.LogicalGetData("a")).Result);
    CallContext.FreeNamedDataSlot("a");
    Check.True(CallContext.LogicalGetData("a") == null);
  }
}
