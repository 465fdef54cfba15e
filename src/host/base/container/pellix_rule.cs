using System;

namespace Lumora.Corla {

partial class Pellix {
  partial class Rule {
    /// <summary>Lets the rule get its objects from a function, whose result must fit the rule's type.</summary>
    public Rule FromCustomConstructor<T>(Func<Rule, T> constructor) =>
        FromCustomConstructor(constructor == null ? null : new Func<Rule, object>(rule => constructor(rule)), typeof(T));
  }
}

}
