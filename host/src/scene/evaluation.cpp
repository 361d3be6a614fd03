/*
 * Evaluates a document in three steps: nodes whose turn comes before the generators run, then
 * caches are built, then the remaining nodes run. Scene hooks and generators first enter
 * themselves in an execution list with priorities, which is sorted into turns. As plug-ins may
 * change the tree on their turn, nodes are looked up again by marker before each call.
 */
#include <algorithm>

#include "host/border.h"
#include "host/document.h"
#include "host/main_loop.h"
#include "host/object_walk.h"
#include "host/plugin.h"

namespace host {
namespace {

// A node's turn in an evaluation, by its marker: it may be deleted before it comes.
struct Turn {
  Marker node;
  int priority;
  int flags;
};

// Hooks are asked before objects, and the stable sort keeps that order among equals: a hook at 5
// followed by objects at 0 and 5 gives object 0, hook 5, object 5.
std::vector<Turn> TurnsOf(Document& document) {
  ExecutionList list;
  for (const auto& hook : document.SceneHooks()) {
    if (auto* plugin = hook->PluginAs<SceneHookPlugin>()) {
      CallModule(hook->Type(), "execute", [&] { plugin->AddToExecution(*hook, list); });
    }
  }
  ForEachObject(document.FirstObject(), [&](Object& object) {
    auto* generator = object.PluginAs<GeneratorPlugin>();
    // Generators without the kExecutes flag get no turn, though their caches are still built.
    if (!generator || !(object.Flags() & plugin_flag::kExecutes)) return;
    CallModule(object.Type(), "execute", [&] { generator->AddToExecution(object, list); });
  });

  std::vector<Turn> turns;
  for (const auto& entry : list.Entries()) {
    turns.push_back({entry.node->GetMarker(), entry.priority, entry.flags});
  }
  std::stable_sort(turns.begin(), turns.end(),
                   [](const Turn& a, const Turn& b) { return a.priority < b.priority; });
  return turns;
}

// A node that has left the document since the list was made loses its turn. Type and plug-in are
// read from the node found now.
void Run(const Turn& turn, Document& document, const StopTest* stop) {
  Node* node = document.FindNode(turn.node);
  if (!node) return;
  CallModule(node->Type(), "execute", [&] {
    if (auto* generator = node->PluginAs<GeneratorPlugin>()) {
      generator->Execute(static_cast<Object&>(*node), document, stop, turn.priority, turn.flags);
    } else if (auto* hook = node->PluginAs<SceneHookPlugin>()) {
      hook->Execute(*node, document, stop, turn.priority, turn.flags);
    }
  });
}

// Calls CheckMoved on the generators before the first cache is built. BuildCaches is then called
// on top-level objects only.
void Build(Document& document, const BuildHelp* help) {
  ForEachObject(document.FirstObject(), [&](Object& object) {
    if (auto* generator = object.PluginAs<GeneratorPlugin>()) {
      CallModule(object.Type(), "move", [&] { generator->CheckMoved(object, document); });
    }
  });
  for (Object* object = document.FirstObject(); object; object = object->Next()) object->BuildCaches(help);
}

// Holds a flag up for as long as it lives.
class Raised {
 public:
  // The destructor lowers the flag instead of restoring an earlier value, so the flag must be down
  // when this is made.
  explicit Raised(bool& flag) : flag_(flag) { flag_ = true; }
  ~Raised() { flag_ = false; }
  Raised(const Raised&) = delete;
  Raised& operator=(const Raised&) = delete;

 private:
  bool& flag_;
};

}  // namespace

void Document::Evaluate(bool expressions, bool caches, const BuildHelp* help, const StopTest* stop) {
  const auto lock = Lock();
  // Keeps evaluations from nesting: a call that finds the flag up does nothing.
  if (evaluating_) return;
  const Raised evaluating(evaluating_);
  const Operation operation;
  // On other threads the markers stay in inserted_ until an evaluation on the main thread.
  if (IsMainThread()) TellInsertedObjects();

  const std::vector<Turn> turns = expressions ? TurnsOf(*this) : std::vector<Turn>();
  auto turn = turns.begin();
  // The turns are sorted, so one iterator splits them: it stops at the first turn at or above
  // kGeneratorsPriority, and the last loop goes on from there, with or without caches built.
  for (; turn != turns.end() && turn->priority < kGeneratorsPriority; ++turn) Run(*turn, *this, stop);
  if (caches) Build(*this, help);
  for (; turn != turns.end(); ++turn) Run(*turn, *this, stop);
}

void Document::TellInsertedObjects() {
  // All markers first: an object may change the tree as it hears of its own insertion.
  std::vector<Marker> inserted;
  // The exchange empties inserted_ at once, so what is inserted while the messages go out waits
  // for the next evaluation.
  for (const Marker& marker : std::exchange(inserted_, {})) {
    auto* object = dynamic_cast<Object*>(FindNode(marker));
    if (!object) continue;
    inserted.push_back(marker);
    // Only the root of an inserted tree was noted, so its descendants are added here.
    ForEachObject(object->FirstChild(), [&](Object& child) { inserted.push_back(child.GetMarker()); });
  }
  for (const Marker& marker : inserted) {
    // Looked up again, since an earlier message may have led to this node's removal.
    if (Node* node = FindNode(marker)) {
      node->Send(message::kDocumentEvent,
                 {.kind = document_event::kInserted, .document = this, .node = node});
    }
  }
}

}  // namespace host
