using System.Collections.Generic;
using Lumora.Nimbra.Math;

static class MathClient {
  static float Calculate() {
    var expression = new MathematicalExpression();
    expression.AddFunction("double", 1, x => x[0] * 2);
    return expression.Evaluate("double(x)", new Dictionary<string, float> {{"x", 2}}) + expression.Evaluate("1+1");
  }
}
