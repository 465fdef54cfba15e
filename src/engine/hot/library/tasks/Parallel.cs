using System.Collections.Concurrent;
using System.Collections.Generic;

namespace System.Threading.Tasks {
  public static class Parallel {
    public static void Invoke(params Action[] actions) => Invoke(new ParallelOptions(), actions);

    public static void Invoke(ParallelOptions parallelOptions, params Action[] actions) {
      var loop = new ParallelLoop(0, Argument.NotNull(actions, nameof(actions)).Length, parallelOptions);
      var failed = new Exception[actions.Length];
      loop.Run(actions.Length, () => loop.Iterate((i, state) => {
        try {
          actions[i]();
        } catch (Exception error) {
          failed[i] = error;
        }
      }));
      Exception[] errors = Array.FindAll(failed, error => error != null);
      if (errors.Length > 0) throw new AggregateException(errors);
    }

    public static ParallelLoopResult For(int from, int to, Action<int> body) =>
        For(from, to, new ParallelOptions(), body);
    public static ParallelLoopResult For(int from, int to, ParallelOptions options, Action<int> body) =>
        Loop(from, to, options, body, (i, state) => body((int)i));
    public static ParallelLoopResult For(int from, int to, Action<int, ParallelLoopState> body) =>
        For(from, to, new ParallelOptions(), body);
    public static ParallelLoopResult For(int from, int to, ParallelOptions options,
        Action<int, ParallelLoopState> body) =>
        Loop(from, to, options, body, (i, state) => body((int)i, state));
    public static ParallelLoopResult For<TLocal>(int from, int to, Func<TLocal> localInit,
        Func<int, ParallelLoopState, TLocal, TLocal> body, Action<TLocal> localFinally) =>
        For(from, to, new ParallelOptions(), localInit, body, localFinally);
    public static ParallelLoopResult For<TLocal>(int from, int to, ParallelOptions options, Func<TLocal> localInit,
        Func<int, ParallelLoopState, TLocal, TLocal> body, Action<TLocal> localFinally) =>
        Loop(from, to, options, body, localInit, (i, state, local) => body((int)i, state, local), localFinally);

    public static ParallelLoopResult For(long from, long to, Action<long> body) =>
        For(from, to, new ParallelOptions(), body);
    public static ParallelLoopResult For(long from, long to, ParallelOptions options, Action<long> body) =>
        Loop(from, to, options, body, (i, state) => body(i));
    public static ParallelLoopResult For(long from, long to, Action<long, ParallelLoopState> body) =>
        For(from, to, new ParallelOptions(), body);
    public static ParallelLoopResult For(long from, long to, ParallelOptions options,
        Action<long, ParallelLoopState> body) =>
        Loop(from, to, options, body, (i, state) => body(i, state));
    public static ParallelLoopResult For<TLocal>(long from, long to, Func<TLocal> localInit,
        Func<long, ParallelLoopState, TLocal, TLocal> body, Action<TLocal> localFinally) =>
        For(from, to, new ParallelOptions(), localInit, body, localFinally);
    public static ParallelLoopResult For<TLocal>(long from, long to, ParallelOptions options, Func<TLocal> localInit,
        Func<long, ParallelLoopState, TLocal, TLocal> body, Action<TLocal> localFinally) =>
        Loop(from, to, options, body, localInit, (i, state, local) => body(i, state, local), localFinally);

    public static ParallelLoopResult ForEach<T>(IEnumerable<T> source, Action<T> body) =>
        ForEach(source, new ParallelOptions(), body);
    public static ParallelLoopResult ForEach<T>(IEnumerable<T> source, ParallelOptions options, Action<T> body) =>
        Each(source, options, body, (item, state, i) => body(item));
    public static ParallelLoopResult ForEach<T>(IEnumerable<T> source, Action<T, ParallelLoopState> body) =>
        ForEach(source, new ParallelOptions(), body);
    public static ParallelLoopResult ForEach<T>(IEnumerable<T> source, ParallelOptions options,
        Action<T, ParallelLoopState> body) =>
        Each(source, options, body, (item, state, i) => body(item, state));
    public static ParallelLoopResult ForEach<T>(IEnumerable<T> source, Action<T, ParallelLoopState, long> body) =>
        ForEach(source, new ParallelOptions(), body);
    public static ParallelLoopResult ForEach<T>(IEnumerable<T> source, ParallelOptions options,
        Action<T, ParallelLoopState, long> body) =>
        Each(source, options, body, (item, state, i) => body(item, state, i));
    public static ParallelLoopResult ForEach<T, TLocal>(IEnumerable<T> source, Func<TLocal> localInit,
        Func<T, ParallelLoopState, TLocal, TLocal> body, Action<TLocal> localFinally) =>
        ForEach(source, new ParallelOptions(), localInit, body, localFinally);

    public static ParallelLoopResult ForEach<T, TLocal>(IEnumerable<T> source, ParallelOptions options,
        Func<TLocal> localInit, Func<T, ParallelLoopState, TLocal, TLocal> body, Action<TLocal> localFinally) {
      var items = new List<T>(Argument.NotNull(source, nameof(source)));
      return Loop(0, items.Count, options, body, localInit, (i, state, local) => body(items[(int)i], state, local),
                  localFinally);
    }

    public static ParallelLoopResult ForEach<T>(Partitioner<T> source, Action<T> body) => ForEach(source?.Items, body);
    public static ParallelLoopResult ForEach<T>(Partitioner<T> source, ParallelOptions options, Action<T> body) =>
        ForEach(source?.Items, options, body);
    public static ParallelLoopResult ForEach<T>(Partitioner<T> source, Action<T, ParallelLoopState> body) =>
        ForEach(source?.Items, body);
    public static ParallelLoopResult ForEach<T>(Partitioner<T> source, ParallelOptions options,
        Action<T, ParallelLoopState> body) =>
        ForEach(source?.Items, options, body);
    public static ParallelLoopResult ForEach<T, TLocal>(Partitioner<T> source, Func<TLocal> localInit,
        Func<T, ParallelLoopState, TLocal, TLocal> body, Action<TLocal> localFinally) =>
        ForEach(source?.Items, localInit, body, localFinally);
    public static ParallelLoopResult ForEach<T, TLocal>(Partitioner<T> source, ParallelOptions options,
        Func<TLocal> localInit, Func<T, ParallelLoopState, TLocal, TLocal> body, Action<TLocal> localFinally) =>
        ForEach(source?.Items, options, localInit, body, localFinally);

    static ParallelLoopResult Each<T>(IEnumerable<T> source, ParallelOptions options, Delegate body,
                                      Action<T, ParallelLoopState, long> step) {
      var items = new List<T>(Argument.NotNull(source, nameof(source)));
      return Loop(0, items.Count, options, body, (i, state) => step(items[(int)i], state, i));
    }

    static ParallelLoopResult Loop(long from, long to, ParallelOptions options, Delegate body,
                                   Action<long, ParallelLoopState> step) {
      Argument.NotNull(body, nameof(body));
      var loop = new ParallelLoop(from, to, options);
      return loop.Run(Environment.ProcessorCount, () => loop.Iterate(step));
    }

    static ParallelLoopResult Loop<TLocal>(long from, long to, ParallelOptions options, Delegate body,
        Func<TLocal> localInit, Func<long, ParallelLoopState, TLocal, TLocal> step, Action<TLocal> localFinally) {
      Argument.NotNull(body, nameof(body));
      var loop = new ParallelLoop(from, to, options);
      return loop.Run(Environment.ProcessorCount, () => {
        TLocal local = localInit();
        try {
          loop.Iterate((i, state) => local = step(i, state, local));
        } finally {
          localFinally(local);
        }
      });
    }
  }
}
