using System;
using System.Collections.Generic;

namespace Lumora.Corla {

partial class Pellix {
  /// <summary>A rule for objects of the type <c>T</c>.</summary>
  public class Rule<T> {
    readonly Rule rule;
    internal Rule(Rule rule) { this.rule = rule; }
    public static implicit operator Rule(Rule<T> typed) => typed?.rule;

    public string Name => rule.Name;
    public Dictionary<string, object> Options => rule.Options;

    // A game's change of a rule that isn't its own makes another one, so each of these gives the one that was changed.
    public Rule<T> To(Type t) => new Rule<T>(rule.To(t));
    public Rule<T> To<U>() => To(typeof(U));
    public Rule<T> AsItIs() => new Rule<T>(rule.AsItIs());
    public Rule<T> AsSingleton(bool stopBeingLazy = false) => new Rule<T>(rule.AsSingleton(stopBeingLazy));
    public Rule<T> ToSingleInstance(object instance) => new Rule<T>(rule.ToSingleInstance(instance));
    public Rule<T> FromCustomConstructor(Func<Rule, T> constructor) =>
        new Rule<T>(rule.FromCustomConstructor(constructor));
    public Rule<T> Complex() => new Rule<T>(rule.Complex());
    public Rule<T> HardReset() => new Rule<T>(rule.HardReset());
    public Rule<T> SetOptions(Dictionary<string, object> options) => new Rule<T>(rule.SetOptions(options));

    public T Resolve() => (T)rule.Resolve();
  }

  public Rule<T> Set<T>(string name = null, bool overwrite = false, IConstructOptions options = null) =>
      new Rule<T>(SetTyped(typeof(T), name, overwrite, options));
  public Rule<T> Get<T>(string name = null, bool createIfNull = false) {
    Rule rule = Get(typeof(T), name);
    return rule != null ? new Rule<T>(rule) : createIfNull ? Set<T>(name) : null;
  }
}

}
