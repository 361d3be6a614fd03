// What there is once in the host: open documents, settings, events.
#pragma once

#include <functional>
#include <memory>

#include "host/container.h"

namespace host {

class Document;

// The active document may be none. Closing or destroying it leaves none active.
Document* ActiveDocument();
void SetActiveDocument(Document* document);
// Hands a document over to the host.
Document* OpenDocument(std::unique_ptr<Document> document);
// One of its own plug-ins may ask for this: the document is destroyed when the main loop runs again.
void CloseDocument(Document* document);
// For work that is done later: none once the document with that Id() was closed or destroyed.
Document* FindDocument(uint64_t id);

// Settings that outlive documents, by the id of whoever owns them. None until one was set. Any thread may
// read one while another replaces it.
std::shared_ptr<const Container> WorldContainer(int32_t id);
bool SetWorldContainer(int32_t id, Container container);
inline constexpr int32_t kHostSettings = 0;  // the host's own

// What the mouse does in a view: the id of a registered tool or of one of the host's own (tool::*). 0: none.
int32_t ActiveTool();
void SetActiveTool(int32_t id);
// Filled by the tool when they are first asked for.
Container& ToolSettings(Document& document, int32_t tool);

// Tells windows and views that the scene changed: 604. Several calls before the main loop runs again make one
// event, and it never arrives inside the call.
void PostChangeEvent();
// Special events of the module, queued in the same way.
void PostEvent(int32_t id);
inline constexpr int32_t kSceneChanged = 604;

// Hears of every event until the returned holder is dropped.
using EventListener = std::function<void(int32_t id)>;
[[nodiscard]] std::shared_ptr<void> ListenToEvents(EventListener listener);

// At once, on the calling (main) thread: evaluates the active document and draws the active view.
namespace redraw_flag {
inline constexpr int kActiveViewOnly = 2;
inline constexpr int kNoThread = 1024;
inline constexpr int kNoAnimation = 256;
}  // namespace redraw_flag
void RedrawViews(int flags = redraw_flag::kActiveViewOnly | redraw_flag::kNoThread);

}  // namespace host
