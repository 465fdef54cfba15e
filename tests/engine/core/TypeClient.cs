using System;
using Fixture;

class Cat : Animal, IVocal {
  public Cat() : base("Tom", 3) {}
  public override string Eat(string food) { return base.Eat(food) + Secret(); }
  public string Speak(int times = 1) { return "Miau"; }
}

static class Client {
  static object Use() {
    var dog = new Dog("Rex") { Age = 4, mood = Mood.Wild };
    dog.barked += score => dog.Age = score;
    dog.trick = x => x + Dog.Count();
    dog.places["home"] = new Point(1, 2);
    dog.scores.Add(dog.Fetch(3) + dog.Fetch(1, 2));
    dog.tricks = new[] { dog.Fetch("ball"), Dog.Species, dog.Motto() };
    int age = dog.collar.size;
    dog.Older(ref age);
    ITalker talker = null;
    INamed named = talker ?? dog.Friend(new Cat());
    Access both = Access.Read | Access.Write;
    Animal.Size size = Animal.Size.Large;
    var actor = new Actor();
    actor[0] = actor[1] + actor.Play<string>("Hamlet") + actor.Play(typeof(Dog), "Ophelia");
    if (new Point(1, 2) * 2 != -(new Point(1, 1) + new Point()) && new Point()) actor.Leave();
    return new object[] { named.Name, talker.Speak(), both, size, new Animal.Tag(5), new Actor().Partner().IsDestroyed };
  }
}
