// A small Lisp with closures, tail calls and escaping continuations.
using System;
using System.Collections;
using System.Collections.Generic;
using System.IO;
using System.Linq;
using System.Reflection;
using System.Text;

class LispException : Exception {
  public LispException(string format, params object[] values)
      : base(string.Format(format, Array.ConvertAll(values, value => (object)Printer.Show(value)))) {}
}

class Escape : Exception {
  public object Value;
}

sealed class Symbol {
  static readonly Dictionary<string, Symbol> All = new Dictionary<string, Symbol>(StringComparer.OrdinalIgnoreCase);

  public string Name { get; private set; }

  public static implicit operator Symbol(string name) =>
      All.TryGetValue(name, out var known) ? known : All[name] = new Symbol { Name = name.ToLowerInvariant() };

  public override string ToString() => Name;
}

sealed class Pair : IEnumerable<object> {
  public object Head, Tail;

  public Pair Rest => (Pair)Tail;

  public static Pair Of(IEnumerable<object> items) =>
      items.Reverse().Aggregate(default(Pair), (tail, head) => new Pair { Head = head, Tail = tail });

  public object this[int index] => index == 0 ? Head : Rest?[index - 1];

  public IEnumerator<object> GetEnumerator() {
    for (var pair = this; pair != null; pair = pair.Tail as Pair) yield return pair.Head;
  }

  IEnumerator IEnumerable.GetEnumerator() => GetEnumerator();
}

class Scope : Dictionary<Symbol, object> {
  public Scope Outer;

  public Scope Holding(Symbol name) =>
      ContainsKey(name) ? this : Outer?.Holding(name) ?? throw new LispException("{0} is unbound", name);
}

class Closure {
  public Pair Parameters, Body;
  public Scope Scope;

  public Scope Bind(object[] arguments) {
    var scope = new Scope { Outer = Scope };
    if (Parameters.Items().Count() != arguments.Length)
      throw new LispException("{0} doesn't fit {1}", Pair.Of(arguments), Parameters);
    int i = 0;
    foreach (Symbol name in Parameters.Items()) scope.Add(name, arguments[i++]);
    return scope;
  }
}

delegate object Primitive(params object[] arguments);

static class Printer {
  public static IEnumerable<object> Items(this Pair list) => list ?? Enumerable.Empty<object>();

  public static string Show(object value) {
    if (value is bool truth) return truth ? "#t" : "#f";
    if (value is Closure || value is Delegate) return "#<procedure>";
    if (!(value is Pair pair)) return value?.ToString() ?? "()";
    var text = new StringBuilder("(").Append(string.Join(" ", pair.Select(Show)));
    while (pair.Tail is Pair) pair = pair.Rest;
    if (pair.Tail != null) text.AppendFormat(" . {0}", Show(pair.Tail));
    return text + ")";
  }
}

class Reader : StringReader {
  public Reader(string text) : base(text) {}

  public bool HasMore {
    get {
      while (char.IsWhiteSpace((char)Peek())) Read();
      return Peek() != -1;
    }
  }

  public object Next() {
    if (!HasMore) throw new EndOfStreamException("a list is not closed");
    var word = new List<char> { (char)Read() };
    if (word[0] == '(') return Pair.Of(UntilClosed());
    if (word[0] == '\'') return Pair.Of(new[] { (Symbol)"quote", Next() });
    while (Peek() > ' ' && !"()".Contains((char)Peek())) word.Add((char)Read());
    var text = new string(word.ToArray());
    return long.TryParse(text, out long number) ? (object)number : (Symbol)text;
  }

  IEnumerable<object> UntilClosed() {
    while (!HasMore || Peek() != ')') yield return Next();
    Read();
  }
}

[AttributeUsage(AttributeTargets.Method)]
class NamedAttribute : Attribute {
  public readonly string Name;
  public NamedAttribute(string name) { Name = name; }
}

static class Builtins {
  [Named("+")] static long Add(long a, long b) => checked(a + b);
  [Named("-")] static long Subtract(long a, long b) => checked(a - b);
  [Named("*")] static long Multiply(long a, long b) => checked(a * b);
  [Named("<")] static bool Less(long a, long b) => a < b;
  [Named("=")] static bool Same(object a, object b) => Equals(a, b);
  static long Quotient(long a, long b) => a / b;
  static Pair Cons(object head, object tail) => new Pair { Head = head, Tail = tail };
  static object Car(Pair pair) => pair.Head;
  static object Cdr(Pair pair) => pair.Tail;

  [Named("call/ec")]
  static object WithEscape(Closure body) {
    var escape = new Escape();
    Primitive leave = values => {
      escape.Value = values.Single();
      throw escape;
    };
    try {
      return Lisp.Evaluate(body.Body.Head, body.Bind(new object[] { leave }));
    } catch (Exception error) when (error.GetBaseException() == escape) {
      return escape.Value;
    }
  }

  public static Scope All() {
    var scope = new Scope();
    foreach (var method in typeof(Builtins).GetMethods(BindingFlags.Static | BindingFlags.NonPublic)) {
      scope[method.GetCustomAttribute<NamedAttribute>()?.Name ?? method.Name] =
          new Primitive(arguments => method.Invoke(null, arguments));
    }
    return scope;
  }
}

static class Lisp {
  const string Program = @"
    (define fact (lambda (n) (if (< n 2) 1 (* n (fact (- n 1))))))
    (FACT 20)
    (fact 21)
    (define sum (lambda (n total) (if (= n 0) total (sum (- n 1) (+ total n)))))
    (sum 3000 0)
    (define map (lambda (f list) (if (= list '()) '() (cons (f (car list)) (map f (cdr list))))))
    (map (lambda (x) (cons x (* x x))) '(1 -2 3))
    (define counter (lambda (n) (lambda () (set! n (+ n 1)) n)))
    (define tick (counter 10))
    (map (lambda (f) (f)) (cons tick (cons (counter 0) (cons tick '()))))
    (+ 1 (call/ec (lambda (out) (call/ec (lambda (in) (map (lambda (x) (if (< 2 x) (out x) x)) '(1 2 7 9)))))))
    ((lambda (x) (cons x (cons (cons 'quote (cons x '())) '()))) '(lambda (x) x))
    (cons (< 1 2) car)
    (quotient 1 0)
    (car '())
    (+ 'one 2)
    (fact 1 2)
    (5 5)
    (nothing)
    (fact (fact 3)";

  public static object Evaluate(object form, Scope scope) {
  again:
    if (form is Symbol name) return scope.Holding(name)[name];
    if (!(form is Pair list)) return form;
    switch ((list.Head as Symbol)?.Name) {
      case "quote":
        return list[1];
      case "if":
        form = list[false.Equals(Evaluate(list[1], scope)) ? 3 : 2];
        goto again;
      case "define":
        scope[(Symbol)list[1]] = Evaluate(list[2], scope);
        return list[1];
      case "set!":
        return scope.Holding((Symbol)list[1])[(Symbol)list[1]] = Evaluate(list[2], scope);
      case "lambda":
        return new Closure { Parameters = (Pair)list[1], Body = list.Rest.Rest, Scope = scope };
    }

    object callee = Evaluate(list.Head, scope);
    object[] arguments = list.Skip(1).Select(argument => Evaluate(argument, scope)).ToArray();
    if (callee is Primitive primitive) return primitive(arguments);
    var closure = callee as Closure ?? throw new LispException("{0} is no procedure", callee);
    scope = closure.Bind(arguments);
    for (list = closure.Body; list.Tail != null; list = list.Rest) Evaluate(list.Head, scope);
    form = list.Head;
    goto again;
  }

  static void Main() {
    Scope globals = Builtins.All();
    using (var reader = new Reader(Program)) {
      while (reader.HasMore) {
        try {
          Console.WriteLine(Printer.Show(Evaluate(reader.Next(), globals)));
        } catch (Exception error) when (error is LispException || error is IOException) {
          Console.WriteLine("error: " + error.Message);
        } catch (Exception error) {
          Console.WriteLine("fault: " + (error.InnerException ?? error).GetType().Name);
        }
      }
    }
  }
}
