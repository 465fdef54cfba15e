/*
 * Tests the garbage collector directly, with C++ code in the place of hot code. World loads a
 * small assembly, enters its domain and offers helpers that allocate objects, push stack slots as
 * roots and drive the heap by steps. Most tests change references between steps and then compare
 * what survived with what they know to be reachable. Others bound the length of pauses, the memory
 * in use and the behaviour at the limit. Since the stack is scanned but the test's own C++
 * variables aren't, an object must be pushed, kept or held by a peer to outlive a cycle.
 */
#include "engine/hot/heap/heap.h"

#include <deque>
#include <fstream>
#include <random>

#include <gtest/gtest.h>
#include <malloc.h>
#include <sanitizer/allocator_interface.h>
#include <unistd.h>

#include "engine/core/held_memory.h"
#include "engine/hot/domain.h"
#include "engine/hot/runtime.h"
#include "support/csharp.h"

namespace Engine::Hot {
namespace {

constexpr size_t kMegabyte = 1 << 20;

// Main returns (1 << 18) + 100, which lets a test see that both the array and the list were made.
// The class Node supplies the type for the nodes of the other tests.
const std::string& Guest() {
  static const std::string bytes = CompileSource(R"(
    using System.Collections.Generic;
    class Node { public Node left, right; public long number; }
    static class Program {
      static List<string> _texts = new List<string>();
      static int Main() {
        for (int i = 0; i < 100; i++) _texts.Add(new string('x', 10 * i));
        return new byte[1 << 18].Length + _texts.Count;
      }
    })",
                                                 "-target:exe");
  return bytes;
}

// Must match the fields of the C# Node in order and size, since objects made by the heap are cast
// to it.
struct Node : Object {
  Object *left, *right;
  int64_t number;
};

/// A domain's heap with the test in the place of hot code.
struct World {
  explicit World(Options options = {}) : domain(std::move(options)) {}

  Node* NewNode(int64_t number = 0) {
    auto* made = static_cast<Node*>(heap.New(node));
    made->number = number;
    return made;
  }
  ArrayObject* NewBytes(size_t count) {
    return heap.NewArray(runtime.loader->ArrayOf(runtime.loader->Known().uint8), static_cast<int64_t>(count));
  }
  // Keeping the array makes it a root, so the span stays valid and all that its slots refer to
  // stays alive.
  std::span<Object*> NewKeptArray(int64_t length) {
    ArrayObject* array = heap.NewArray(runtime.loader->ArrayOf(node), length);
    heap.Keep(*array);
    return array->Items<Object*>();
  }
  /// A new slot of the stack.
  void*& Push(void* value) { return *reinterpret_cast<void**>(std::exchange(thread.top, thread.top + kSlot)) = value; }

  /// A weak cell that stays.
  Object& Watch(Object* object) {
    // The cell itself is kept, but its target isn't, so it tells later whether the target was
    // collected.
    Object* cell = heap.NewWeakCell(*object);
    heap.Keep(*cell);
    return *cell;
  }
  std::shared_ptr<Peer> NewPeer(Object* object) {
    auto peer = std::make_shared<Peer>();
    heap.Attach(*object, peer);
    return peer;
  }

  void FinishCycle() {
    // The count of cycles rises when one ends, so this stops right after the step that ends the
    // current cycle.
    for (const size_t cycles = heap.GetFigures().cycles; heap.GetFigures().cycles == cycles;) heap.Step();
  }
  /// Notes the processor time of each step, which doesn't count what other programs do meanwhile.
  void Attend() {
    if (!heap.IsStepDue()) return;
    auto now = [] {
      timespec time;
      clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
      return static_cast<double>(time.tv_sec) + 1e-9 * static_cast<double>(time.tv_nsec);
    };
    const double start = now();
    heap.Step();
    pauses.push_back(now() - start);
    // The peak is sampled after steps only, not at each allocation.
    mostBytes = std::max(mostBytes, heap.GetFigures().bytes);
  }

  // Takes back the pushed slots before the members below are destroyed.
  ~World() { thread.top = thread.bottom; }

  Domain domain;
  // The order of these members matters: the assembly is loaded before the runtime is used, the
  // thread is entered before the heap is touched, and destruction goes the other way.
  Runtime& runtime = (domain.Load(Guest()), domain.Inside());
  Entered entered{runtime};
  Thread& thread = entered.thread;
  Heap& heap = *runtime.heap;
  Class& node = *runtime.loader->Find("Node");
  std::vector<double> pauses;
  size_t mostBytes = 0;
};

TEST(Heap, KeepsWhatTheStackPointsInto) {
  World w;
  ArrayObject *empty = w.NewBytes(0), *large = w.NewBytes(100'000);
  const int64_t number = 5;
  Object* box = w.heap.Box(w.runtime.loader->Known().int64, &number);
  Node *before = w.NewNode(), *holder = w.NewNode(), *after = w.NewNode();
  holder->left = w.NewNode();
  // The slots don't hold the start of an object but an address within: the data of an empty array,
  // the last byte of a large one, the inside of a box, and a field. Each must keep the whole
  // object.
  for (void* address :
       std::initializer_list<void*>{empty->Data(), large->Data() + 99'999, box->Boxed(), &holder->number})
    w.Push(address);
  // An address outside the heap must be passed over.
  w.Push(reinterpret_cast<void*>(-1));

  std::vector<std::pair<Object*, bool>> cells;
  for (Object* kept : std::initializer_list<Object*>{empty, large, box, holder, holder->left})
    cells.emplace_back(&w.Watch(kept), true);
  // The neighbours of holder have no slot, so they show that an inner address keeps one object and
  // not those around it.
  for (Object* dropped : {before, after}) cells.emplace_back(&w.Watch(dropped), false);
  w.heap.Collect();
  for (size_t i = 0; i < cells.size(); ++i)
    EXPECT_EQ(w.heap.TargetOf(*cells[i].first) != nullptr, cells[i].second) << i;
}

TEST(Heap, GivesZeroesWhereOthersHaveBeen) {
  World w;
  for (int round = 0; round < 3; ++round) {
    // Sizes grow by about a sixteenth, from 1 to almost 100,000. Filling each array with 0xFF
    // makes any block that is reused without clearing show up.
    for (size_t size = 1; size < 100'000; size += 1 + size / 16) {
      const std::span bytes = w.NewBytes(size)->Items<uint8_t>();
      ASSERT_EQ(std::ranges::count(bytes, 0), std::ssize(bytes)) << size;
      std::ranges::fill(bytes, 0xFF);
    }
    w.heap.Collect();
  }
}

TEST(Heap, LosesNothingThatMovesWhileItMarks) {
  World w({.stressesHeap = true});
  const std::span slots = w.NewKeptArray(2000);
  for (int64_t i = 0; i < std::ssize(slots); ++i) slots[i] = w.NewNode(i);
  std::mt19937 random;
  while (w.heap.GetFigures().cycles < 30) {
    Object *&a = slots[random() % slots.size()], *&b = slots[random() % slots.size()];
    Object *first = a, *second = b;
    // The two slots trade objects, and half the time the second is replaced by a clone with the
    // same number. So the numbers 0 to 1999 must each remain exactly once. Both writes go through
    // the heap, which has to learn of references that move while it marks.
    w.heap.Store(a, random() % 2 ? second : w.heap.Clone(*second));
    // For one and the same slot, the copy would only put back the object that was there.
    if (&a != &b) w.heap.Copy(w.node, &b, &first);
    // Garbage with the number -1 would show up in the sorted list if it took the place of a live
    // node.
    w.NewNode(-1);
    w.Attend();
  }
  std::vector<int64_t> numbers;
  for (Object* object : slots) numbers.push_back(static_cast<Node*>(object)->number);
  std::ranges::sort(numbers);
  for (int64_t i = 0; i < std::ssize(numbers); ++i) ASSERT_EQ(numbers[i], i);
}

/// Nodes, and beside them what they should refer to. A node's number is its place in `children`.
struct Graph {
  static constexpr int kNone = -1, kRoots = 4000;

  /// A reference, and the number of the node to which it should lead.
  struct Place {
    Object** reference;
    int* number;
  };

  // Follows the reference and its expected number in parallel, so the parent must not be empty.
  Place Child(Place parent, size_t side) {
    auto* node = static_cast<Node*>(*parent.reference);
    return {side ? &node->right : &node->left, &children[*parent.number][side]};
  }
  /// Some steps from a root.
  Place Pick() {
    const size_t root = random() % kRoots;
    Place place{&slots[root], &roots[root]};
    // Goes down at most 11 references and stops at an empty one, which may itself be the place
    // picked.
    for (size_t depth = random() % 12; depth > 0 && *place.reference; --depth) place = Child(place, random() % 2);
    return place;
  }
  void Set(Place place, Object* node, int number) {
    w.heap.Store(*place.reference, node);
    *place.number = number;
  }

  void Change() {
    const Place a = Pick(), b = Pick();
    const size_t kind = random() % 100;
    if (kind < 45) {  // A new node, most often between two others.
      // The entry comes before the node, because the node's number is the last index. When kind is
      // 0 the new node gets no child, which cuts off what was at this place.
      children.push_back({kind ? *a.number : kNone, kNone});
      Node* node = w.NewNode(std::ssize(children) - 1);
      if (kind) node->left = *a.reference;
      Set(a, node, static_cast<int>(node->number));
    } else if (kind < 50) {
      // Two places now share a node, which can also close a ring, since b may lie above a.
      Set(a, *b.reference, *b.number);
    } else if (kind < 99) {  // A stack has no barrier, and a cycle reads it only once.
      const size_t slot = random() % held.size();
      // The slot and the place trade references. The slot is written without telling the heap,
      // while the other write goes through Store.
      Object* node = std::exchange(reinterpret_cast<Object**>(w.thread.bottom)[slot], *a.reference);
      Set(a, node, std::exchange(held[slot], *a.number));
    } else {
      // The ranges may overlap, so the heap's copy must act like memmove, which does the same to
      // the expected numbers.
      const size_t count = random() % 50, from = random() % (kRoots - count), to = random() % (kRoots - count);
      w.heap.Copy(w.node, &slots[to], &slots[from], count);
      std::memmove(&roots[to], &roots[from], count * sizeof(int));
    }
  }

  /// How many nodes there are to reach; none when one isn't what it should be.
  size_t CountIfRight() {
    std::vector<Object*> known(children.size());
    std::vector<Place> waiting;
    for (size_t i = 0; i < kRoots; ++i) waiting.push_back({&slots[i], &roots[i]});
    for (size_t i = 0; i < held.size(); ++i)
      waiting.push_back({reinterpret_cast<Object**>(w.thread.bottom) + i, &held[i]});
    size_t count = 0;
    while (!waiting.empty()) {
      const Place place = waiting.back();
      waiting.pop_back();
      auto* node = static_cast<Node*>(*place.reference);
      // One side is empty and the other isn't: a reference was lost or has appeared. This also
      // ensures that the number is a valid index below.
      if (!node != (*place.number == kNone)) return 0;
      // Shared nodes and rings are counted once, which also ends the walk.
      if (!node || known[*place.number] == node) continue;
      // A second address for one number, another type or another number means that the node's
      // memory was given to something else.
      if (known[*place.number] || node->type != &w.node || node->number != *place.number) return 0;
      known[*place.number] = node;
      ++count;
      for (size_t side : {0, 1}) waiting.push_back(Child(place, side));
    }
    return count;
  }

  World w;
  // A deque keeps its elements in place when it grows at the end. Places point into it across the
  // push_back in Change, which a vector would break.
  std::deque<std::array<int, 2>> children;
  std::vector<int> roots = std::vector<int>(kRoots, kNone), held = std::vector<int>(20, kNone);
  std::span<Object*> slots = w.NewKeptArray(kRoots);
  std::minstd_rand random;
};

TEST(Heap, KeepsJustWhatAGraphHasThatChangesBetweenItsSteps) {
  Graph graph;
  World& w = graph.w;
  // Graph addresses its held slots from the bottom of the stack, so these must be the first ones
  // pushed.
  for (size_t i = 0; i < graph.held.size(); ++i) w.Push(nullptr);
  w.heap.Collect();
  // The baseline includes the array of slots, so that only nodes are left to account for at the
  // end.
  const size_t empty = w.heap.GetFigures().bytes;
  for (int i = 0; i < 300'000; ++i) graph.Change();
  while (w.heap.GetFigures().cycles < 20) {
    const size_t cycles = w.heap.GetFigures().cycles;
    for (; w.heap.GetFigures().cycles == cycles; w.heap.Step()) {
      for (int i = 0; i < 200; ++i) graph.Change();
    }
    // Zero would mean a wrong node. The higher bound also makes sure that there is still a sizable
    // graph to get wrong.
    ASSERT_GT(graph.CountIfRight(), 20'000u) << "in cycle " << cycles;
  }
  w.heap.Collect();
  // The bytes must match exactly: more would be garbage that was kept, less a node that was freed
  // too early.
  EXPECT_EQ(w.heap.GetFigures().bytes, empty + graph.CountIfRight() * sizeof(Node));
}

TEST(Heap, KeepsAnObjectWhileItsPeerIsSharedAndThePeerWhileItsObjectLives) {
  World w;
  Node *held = w.NewNode(), *reached = w.NewNode();
  std::shared_ptr<Peer> strong = w.NewPeer(held);
  held->left = reached;
  // Nothing shares the peer of the lone node and nothing refers to the node, so both go with the
  // first collection.
  const std::weak_ptr<Peer> weak = w.NewPeer(reached), lone = w.NewPeer(w.NewNode());
  w.heap.Collect();
  EXPECT_TRUE(lone.expired());
  EXPECT_EQ(w.heap.ObjectOf(*strong), held);
  EXPECT_EQ(w.heap.PeerOf(*reached), weak.lock());

  // Held loses its last owner, and with it go the node that it refers to and that node's peer.
  strong.reset();
  w.heap.Collect();
  EXPECT_TRUE(weak.expired());
}

/// Whatever step the host picks to lock a weak handle, or hot code to read a weak reference: it gets the object with all
/// that this refers to, or nothing.
TEST(Heap, RevivesWhollyOrNotAtAll) {
  World w({.stressesHeap = true});
  for (const bool byPeer : {true, false}) {
    int revived = 0, lost = 0;
    // Each round takes one step more than the last before it tries to revive the node, so the
    // attempt falls on each stage of a cycle in turn.
    for (int steps = 0; steps < 30; ++steps) {
      w.thread.top = w.thread.bottom;
      w.heap.Collect();
      Node* node = w.NewNode();
      node->left = w.NewNode(7);
      Object& cell = w.Watch(node);
      const std::weak_ptr<Peer> outer = w.NewPeer(node), inner = w.NewPeer(node->left);
      std::vector<std::shared_ptr<Peer>> others;
      for (int i = 0; i < 100; ++i) others.push_back(w.NewPeer(w.NewNode()));
      void*& slot = w.Push(node);
      // A full cycle runs while the node is still on the stack. The slot is then cleared without a
      // barrier, so the next cycle decides the node's fate.
      w.heap.Collect();
      slot = nullptr;

      for (int i = 0; i < steps; ++i) w.heap.Step();
      // Before the first step, or while marking goes on, reviving must succeed. After that the
      // node is already given up.
      const bool isInTime = steps == 0 || w.heap.IsMarking();
      const std::shared_ptr<Peer> peer = byPeer ? outer.lock() : nullptr;
      if (!byPeer) slot = w.heap.TargetOf(cell);
      // The cycle ends before the checks, so anything revived only in part would be freed by now.
      w.FinishCycle();
      if (peer) slot = w.heap.ObjectOf(*peer);

      ++(slot ? revived : lost);
      ASSERT_EQ(slot, isInTime ? node : nullptr) << steps;
      // Once one attempt comes too late the loop ends, hence exactly one loss. More than three
      // successes show that marking was caught at several stages.
      if (!slot) break;
      ASSERT_FALSE(inner.expired()) << steps;
      ASSERT_EQ(static_cast<Node*>(node->left)->number, 7) << steps;
    }
    EXPECT_GT(revived, 3);
    EXPECT_EQ(lost, 1);
  }
}

TEST(Heap, LetsAPeersDestructorUseIt) {
  struct Busy : Peer {
    explicit Busy(World& given) : w(given) {}
    // A peer is destroyed in the midst of a step, when its object is already gone. Even then it
    // may allocate, attach a peer and run a whole collection.
    ~Busy() override {
      EXPECT_EQ(w.heap.ObjectOf(*this), nullptr);
      w.NewPeer(w.NewNode());
      w.heap.Collect();
    }
    World& w;
  };
  World w;
  for (int i = 0; i < 3; ++i) w.heap.Attach(*w.NewNode(), std::make_shared<Busy>(w));
  const size_t before = w.heap.GetFigures().cycles;
  w.heap.Step();
  // The step's own cycle, and one for the collection in each of the three destructors.
  EXPECT_EQ(w.heap.GetFigures().cycles, before + 4);
}

#if __has_feature(address_sanitizer)
// Code runs much slower under the address sanitizer, so the limit is 20 milliseconds instead of 2.
constexpr double kLongestPause = 0.020;
#else
constexpr double kLongestPause = 0.002;
#endif

/// A busy machine stretches some steps by chance. The same work takes the same steps, so each gets a few tries.
void ExpectBriefPauses(const std::function<void(World&)>& work) {
  std::vector<double> best;
  for (int tries = 0; tries < 4 && (best.empty() || std::ranges::max(best) >= kLongestPause); ++tries) {
    World w;
    work(w);
    best.resize(w.pauses.size(), 1e9);
    // Keeps the shortest time of each step over all tries. Pauses of 1 and 5 milliseconds in one
    // try, and 4 and 1 in the next, leave 1 and 1, which passes. A step that is slow every time
    // stays slow.
    std::ranges::transform(best, w.pauses, best.begin(), std::ranges::min);
  }
  EXPECT_LT(std::ranges::max(best), kLongestPause);
  testing::Test::RecordProperty("longestPause", fmt::format("{}", std::ranges::max(best)));
}

class HeapOfSize : public testing::TestWithParam<size_t> {};

TEST_P(HeapOfSize, PausesBrieflyAndStaysInProportion) {
  ExpectBriefPauses([count = GetParam()](World& w) {
    // Half as many slots as nodes, since each pair is two nodes. With 100,000 there are 50,000
    // pairs alive, and 200,000 are made.
    const std::span slots = w.NewKeptArray(static_cast<int64_t>(count / 2));
    std::minstd_rand random;
    for (size_t i = 0; i < 2 * count; ++i) {
      Node* pair = w.NewNode();
      pair->left = w.NewNode();
      // The first round over the slots fills them; after that each new pair turns a random older
      // one into garbage.
      w.heap.Store(slots[i < slots.size() ? i : random() % slots.size()], pair);
      w.Attend();
    }
    EXPECT_GE(w.heap.GetFigures().cycles, 2u);
    EXPECT_LT(w.mostBytes, 3 * count * sizeof(Node) + 4 * kMegabyte);
  });
}

INSTANTIATE_TEST_SUITE_P(Heap, HeapOfSize, testing::Values(100'000, 1'000'000));

TEST(Heap, PausesBrieflyWithManyPeers) {
  ExpectBriefPauses([](World& w) {
    std::vector<std::shared_ptr<Peer>> peers;
    for (int i = 0; i < 100'000; ++i, w.Attend()) peers.push_back(w.NewPeer(w.NewNode()));
    const std::weak_ptr<Peer> last = peers.back();
    // All 100,000 objects lose their owners at once, so destroying their peers has to be spread
    // over steps as well.
    peers.clear();
    // Two more cycles, because one that is already under way may still have seen the peers as
    // shared.
    for (const size_t end = w.heap.GetFigures().cycles + 2; w.heap.GetFigures().cycles < end; w.Attend())
      w.NewBytes(1000);
    EXPECT_TRUE(last.expired());
  });
}

TEST(Heap, KeepsUpWithHugeGarbage) {
  for (const size_t limit : {1024 * kMegabyte, 16 * kMegabyte}) {
    World w({.heapLimit = limit});
    for (Object*& slot : w.NewKeptArray(100'000)) slot = w.NewNode();
    void*& latest = w.Push(nullptr);
    for (int i = 0; i < 100; ++i) {
      // Some 400 megabytes pass through with only the latest array alive, so collection must keep
      // pace with allocation under both limits.
      latest = w.NewBytes(4 * kMegabyte);
      w.Attend();
    }
    EXPECT_LT(w.mostBytes, 100 * kMegabyte);
  }
}

/// A step that does the work of a whole cycle is seen as a stumble.
TEST(Heap, IsCollectedStepByStepWhateverGetsFull) {
  struct Large : Peer {
    HeldMemory pixels{kMegabyte};
  };
  for (const bool isHost : {false, true}) {
    // With the high limit the heap itself never gets full, so only the megabyte that each peer
    // holds outside it can call for steps. With the low limit it is the nodes that do.
    World w({.heapLimit = (isHost ? 1024 : 16) * kMegabyte});
    for (Object*& slot : w.NewKeptArray(200'000)) slot = w.NewNode();
    w.heap.Collect();
    size_t steps = 0, most = 0;
    for (const size_t end = w.heap.GetFigures().cycles + 5; w.heap.GetFigures().cycles < end;) {
      Node* node = w.NewNode();
      if (isHost) w.heap.Attach(*node, std::make_shared<Large>());
      most = std::max(most, HeldMemory::Total());
      if (!w.heap.IsStepDue()) continue;
      const size_t cycles = w.heap.GetFigures().cycles;
      w.heap.Step();
      ++steps;
      if (w.heap.GetFigures().cycles == cycles) continue;
      EXPECT_EQ(w.heap.GetFigures().cycles, cycles + 1);
      // The steps since the last finished cycle are counted anew each time. More than ten show
      // that the work was divided, and the check above that no step ended two cycles.
      EXPECT_GT(std::exchange(steps, 0), 10u);
    }
    EXPECT_LT(most, 150 * kMegabyte);
  }
}

TEST(Heap, RefusesBeyondItsLimitAndRecovers) {
  World w({.heapLimit = 4 * kMegabyte});
  EXPECT_THROW(w.NewBytes(5 * kMegabyte), OutOfMemoryException);
  EXPECT_THROW(w.heap.NewString(-1), OverflowException);
  Class& cube = w.runtime.loader->ArrayOf(w.node, 3);
  // The lengths multiply to 2^30 * 2^30 * 2^4 = 2^64, which wraps to 0 in 64 bits. The size must
  // be refused and not taken for an empty array.
  EXPECT_THROW(w.heap.NewArray(cube, std::array{1 << 30, 1 << 30, 16}), OutOfMemoryException);

  void*& list = w.Push(nullptr);
  auto grow = [&](size_t count) {
    for (size_t i = 0; i < count; ++i, w.Attend()) {
      Node* node = w.NewNode();
      // The slot always holds the newest node, which leads to all the earlier ones, so nothing can
      // be freed while the list grows.
      node->left = static_cast<Object*>(std::exchange(list, node));
    }
  };
  EXPECT_THROW(grow(5 * kMegabyte / sizeof(Node)), OutOfMemoryException);
  EXPECT_GT(w.heap.GetFigures().bytes, 3.9 * kMegabyte);
  // Even a full heap has room for a short text, which an error message needs.
  EXPECT_NO_THROW(w.heap.NewString(u"There is room to say so."));
  // Dropping the list turns it all into garbage, and the three megabytes that follow fit only if
  // it is collected on the way.
  list = nullptr;
  EXPECT_NO_THROW(grow(3 * kMegabyte / sizeof(Node)));
}

TEST(Heap, LetsHotCodeCatchItsExhaustion) {
  Domain domain({.heapLimit = 2 * kMegabyte});
  domain.Load(CompileSource(R"(
    class Link {
      static Link _last;
      Link _before = _last;
      static int Main() {
        int caught = 0;
        for (int round = 0; round < 20; round++) {
          try {
            for (;;) _last = new Link();
          } catch (System.OutOfMemoryException error) {
            if (error.Message.Length > 0) caught++;
          }
          if (round % 4 == 0) _last = null;
        }
        return caught;
      }
    })",
                            "-target:exe"));
  // The chain is dropped only after every fourth round, starting with round 0. Rounds 2 to 4, for
  // example, begin with the heap still full, and must be able to throw and catch again with a
  // readable message.
  EXPECT_EQ(domain.RunMain({}), 20);
}

/// What the process has of the system's, in bytes: addresses, and memory behind them.
std::pair<int64_t, int64_t> Footprint() {
  std::pair<int64_t, int64_t> pages;
  // The first two numbers of statm count pages, of the address space and of resident memory.
  std::ifstream("/proc/self/statm") >> pages.first >> pages.second;
  return {pages.first * getpagesize(), pages.second * getpagesize()};
}

TEST(Heap, GivesBackWhatItNoLongerNeeds) {
  World w;
  // Writing to the arrays makes the system put real memory behind them, without which there would
  // be little to give back.
  for (int i = 0; i < 100; ++i) std::ranges::fill(w.NewBytes(kMegabyte)->Items<char>(), 1);
  const int64_t full = Footprint().second;
  w.heap.Collect();
  w.heap.Collect();
  EXPECT_LT(Footprint().second, full - static_cast<int64_t>(80 * kMegabyte));
}

size_t AllocatedBytes() {
#if __has_feature(address_sanitizer)
  return __sanitizer_get_current_allocated_bytes();
#else
  // Adds the blocks that malloc maps directly, which the first figure leaves out.
  return mallinfo2().uordblks + mallinfo2().hblkhd;
#endif
}

TEST(Heap, GoesWithItsDomainAThousandTimes) {
  auto run = [](int times) {
    for (int i = 0; i < times; ++i) {
      Domain domain;
      domain.Load(Guest());
      ASSERT_EQ(domain.RunMain({}), (1 << 18) + 100);
    }
  };
  // The first ten runs fill whatever is set up once per process, so that it doesn't count as
  // growth.
  run(10);
  const size_t allocated = AllocatedBytes();
  const int64_t addresses = Footprint().first;
  run(1000);
  // For a thousand domains this allows 16 bytes each, so even one small block lost per domain
  // would be noticed.
  EXPECT_LT(AllocatedBytes(), allocated + 16'000);
  // The sanitizer holds freed memory back for a while. A single heap has several times this many addresses.
  EXPECT_LT(Footprint().first, addresses + static_cast<int64_t>(1024 * kMegabyte));
}

}  // namespace
}  // namespace Engine::Hot
