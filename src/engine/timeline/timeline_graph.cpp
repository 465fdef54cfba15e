/*
 * Builds and links the nodes of a playing timeline. The graph owns all nodes in a deque, and
 * inputs point to places in it, so these pointers hold only while the graph lives; nodes know
 * their graph weakly and check for it first. `Connect` keeps the links free of loops. The base
 * behaviour's frame callbacks mark their node as having no override.
 */
#include "engine/timeline/timeline_graph.h"

namespace Engine {

// A behaviour that hands its calls on to this one passes its own node, and may do more itself.
void TimelineBehaviour::BeforeFrame(const TimelineNodePtr& node, TimelineFrame) {
  // The flag starts as true, so the first call gets here unless it is overridden. If another
  // behaviour passes the call on, the node's behaviour isn't this one and the flag stays.
  if (node && node->_behaviour.get() == this) node->_hasBeforeFrame = false;
}
void TimelineBehaviour::OnFrame(const TimelineNodePtr& node, TimelineFrame, const Ref<Object>&) {
  if (node && node->_behaviour.get() == this) node->_hasOnFrame = false;
}

TimelineNodePtr TimelineNode::GetInput(int32_t index) const {
  const Input& input = At(index);
  const TimelineGraphPtr graph = Graph();  // it owns the nodes
  return graph && input.node ? *input.node : nullptr;
}

void TimelineNode::Connect(int32_t index, const TimelineNodePtr& node, float weight) {
  Input& input = At(index);
  const TimelineGraphPtr graph = Graph();
  if (!graph) throw InvalidOperationException("The timeline was stopped.");
  if (!node) {
    // Disconnecting also sets the weight to 0, whatever was passed.
    input = {};
    return;
  }
  // The input needs the address of the graph's own pointer, not that of the caller's.
  const auto owned = std::ranges::find(graph->_nodes, node);
  if (owned == graph->_nodes.end()) throw ArgumentException("The node belongs to another timeline.", "node");
  // A node below itself would play for ever.
  std::vector<const TimelineNode*> below{node.get()};
  // Gathers everything below `node`, each once, while the list grows. If A has B as input,
  // connecting A to B finds B in the list and throws; the old input is still untouched then.
  for (size_t i = 0; i < below.size(); ++i) {
    if (below[i] == this) throw ArgumentException("The node lies above this one.", "node");
    for (const Input& next : below[i]->_inputs) {
      if (next.node && std::ranges::find(below, next.node->get()) == below.end()) below.push_back(next.node->get());
    }
  }
  input = {&*owned, weight};
  // Makes what nodes noted in `_quietSince` out of date, since the new branch may have a
  // `BeforeFrame`.
  ++graph->_state;
}

TimelineNodePtr TimelineGraph::GetRoot(int32_t index) const {
  if (index < 0 || index >= RootCount()) throw ArgumentOutOfRangeException("index");
  return _roots[static_cast<size_t>(index)];
}

TimelineNodePtr TimelineGraph::MakeNode(std::shared_ptr<ITimelineBehaviour> behaviour, int32_t inputCount) {
  // A negative count would become a huge size in the node's constructor.
  if (inputCount < 0) throw ArgumentOutOfRangeException("inputCount");
  return Add(std::make_shared<TimelineNode>(shared_from_this(), std::move(behaviour), inputCount));
}

std::shared_ptr<AnimationClipNode> TimelineGraph::MakeClipNode(std::shared_ptr<AnimationClip> clip) {
  auto node = std::make_shared<AnimationClipNode>(shared_from_this(), std::move(clip));
  Add(node);
  return node;
}

std::shared_ptr<AnimationOutput> TimelineGraph::MakeAnimationOutput(const Text& name, const Ref<Animator>& target) {
  auto output = std::make_shared<AnimationOutput>();
  output->name = name;
  output->target = target;
  // The output has no source yet; whoever asked for it has to set one.
  _outputs.push_back(output);
  return output;
}

const TimelineNodePtr& TimelineGraph::Add(TimelineNodePtr node) {
  const TimelineNodePtr& added = _nodes.emplace_back(std::move(node));
  _clocks.push_back(added.get());
  // Comes last, so that the callback can already connect the node. It may also add nodes: growing
  // a deque at its end leaves `added` valid.
  if (added->_behaviour) added->_behaviour->OnNodeCreate(added);
  return added;
}

}  // namespace Engine
