/*
 * Holds the program-wide state: documents, world containers, tools and the events waiting for
 * listeners. One mutex guards it, except for the tool fields, which stay on the main thread. The
 * mutex is not recursive, so it is released before a call to a function that locks it again.
 * PostEvent collects ids and posts one job for them, in which DeliverEvents passes them to the
 * listeners. Documents are owned by `open`, while `living` and `active` only point to them.
 */
#include "host/application.h"

#include <algorithm>
#include <map>
#include <mutex>
#include <vector>

#include "headless/refusals.h"
#include "host/document.h"
#include "host/main_loop.h"
#include "host/registration.h"
#include "host/viewport.h"
#include "scene/living_documents.h"

namespace host {
namespace {

// Never destroyed: threads of the module may outlive the program's statics.
struct Application {
  std::mutex mutex;
  std::vector<std::unique_ptr<Document>> open;
  std::vector<Document*> living;
  Document* active = nullptr;
  std::map<int32_t, std::shared_ptr<const Container>> world;
  std::vector<int32_t> events;
  std::vector<std::weak_ptr<EventListener>> listeners;
  int32_t active_tool = 0;  // tools belong to the main thread
  std::map<int32_t, Container> tool_settings;
};

Application& TheApplication() {
  static Application& application = *new Application;
  return application;
}

void DeliverEvents() {
  Application& app = TheApplication();
  std::vector<int32_t> events;
  std::vector<std::weak_ptr<EventListener>> listeners;
  {
    const std::lock_guard lock(app.mutex);
    // Leaves the shared list empty, so an event posted by a listener starts a new job. Working on
    // copies lets the listeners run without the mutex, which PostEvent needs.
    events.swap(app.events);
    std::erase_if(app.listeners, [](const auto& listener) { return listener.expired(); });
    listeners = app.listeners;
  }
  for (int32_t id : events) {
    for (const auto& listener : listeners) {
      // One may drop another while it runs.
      if (const auto alive = listener.lock()) (*alive)(id);
    }
  }
}

}  // namespace

Document* ActiveDocument() {
  const std::lock_guard lock(TheApplication().mutex);
  return TheApplication().active;
}

void SetActiveDocument(Document* document) {
  {
    const std::lock_guard lock(TheApplication().mutex);
    TheApplication().active = document;
  }
  PostChangeEvent();
}

Document* OpenDocument(std::unique_ptr<Document> document) {
  const std::lock_guard lock(TheApplication().mutex);
  TheApplication().open.push_back(std::move(document));
  return TheApplication().open.back().get();
}

void CloseDocument(Document* document) {
  Application& app = TheApplication();
  std::shared_ptr<Document> closed;
  {
    const std::lock_guard lock(app.mutex);
    const auto found = std::find_if(app.open.begin(), app.open.end(),
                                    [&](const auto& open) { return open.get() == document; });
    if (found == app.open.end()) return;
    closed = std::move(*found);
    app.open.erase(found);
  }
  RemoveLivingDocument(*closed);
  // The job only carries the document, which is destroyed along with it; if PostJob refuses, that
  // happens right here. The pointer is shared because a std::function must be copyable.
  PostJob([closed = std::move(closed)] {});
}

Document* FindDocument(uint64_t id) {
  Application& app = TheApplication();
  const std::lock_guard lock(app.mutex);
  // Looks through `living`, not `open`: a closed document is no longer found, even while its last
  // job still waits.
  const auto found = std::find_if(app.living.begin(), app.living.end(),
                                  [&](const Document* document) { return document->Id() == id; });
  return found == app.living.end() ? nullptr : *found;
}

void AddLivingDocument(Document& document) {
  const std::lock_guard lock(TheApplication().mutex);
  TheApplication().living.push_back(&document);
}

void RemoveLivingDocument(Document& document) {
  Application& app = TheApplication();
  const std::lock_guard lock(app.mutex);
  std::erase(app.living, &document);
  if (app.active == &document) app.active = nullptr;
}

std::shared_ptr<const Container> WorldContainer(int32_t id) {
  Application& app = TheApplication();
  const std::lock_guard lock(app.mutex);
  const auto found = app.world.find(id);
  return found == app.world.end() ? nullptr : found->second;
}

bool SetWorldContainer(int32_t id, Container container) {
  if (IsRefused(Resource::kWorldContainer)) return false;
  auto shared = std::make_shared<const Container>(std::move(container));
  const std::lock_guard lock(TheApplication().mutex);
  // The swap leaves the old container in `shared`, which was declared before the lock and so is
  // released after it. Readers who already hold the old one keep it unchanged.
  TheApplication().world[id].swap(shared);
  return true;
}

int32_t ActiveTool() {
  return TheApplication().active_tool;
}
void SetActiveTool(int32_t id) {
  TheApplication().active_tool = id;
}

Container& ToolSettings(Document& document, int32_t tool) {
  // Settings are kept per tool, not per document: only the first call for a tool fills them, with
  // the document it is given. Map entries do not move, so the reference stays valid when other
  // tools are added.
  const auto [settings, is_new] = TheApplication().tool_settings.try_emplace(tool);
  const Registration* registration = is_new ? FindRegistration(PluginKind::kTool, tool) : nullptr;
  if (registration) registration->tool->InitSettings(document, settings->second);
  return settings->second;
}

void PostChangeEvent() {
  PostEvent(kSceneChanged);
}

void PostEvent(int32_t id) {
  Application& app = TheApplication();
  {
    const std::lock_guard lock(app.mutex);
    // An id that already waits is not added again: 1, 2, 1 posted before delivery make one job,
    // which delivers 1 and then 2.
    if (std::find(app.events.begin(), app.events.end(), id) != app.events.end()) return;
    app.events.push_back(id);
    if (app.events.size() > 1) return;  // they go together
  }
  if (PostJob(DeliverEvents)) return;
  // With no job on its way the list has to be emptied, or later events would find it filled and
  // never post one.
  const std::lock_guard lock(app.mutex);
  app.events.clear();
}

std::shared_ptr<void> ListenToEvents(EventListener listener) {
  auto holder = std::make_shared<EventListener>(std::move(listener));
  const std::lock_guard lock(TheApplication().mutex);
  // Only a weak pointer is kept here, so the listener ends when the caller drops the returned one.
  TheApplication().listeners.push_back(holder);
  return holder;
}

void RedrawViews(int flags) {
  if (!IsMainThread()) return PostChangeEvent();
  Document* document = ActiveDocument();
  if (!document) return;
  document->Evaluate();
  if (flags & redraw_flag::kActiveViewOnly) return document->ActiveView().Draw();
  for (const auto& view : document->Views()) view->Draw();
}

}  // namespace host
