#pragma once

#include "host/dialog.h"

namespace host {

class AttributePage;
class Document;
class Object;

// Shows one parameter of a custom type among the attributes of the selected objects. The host creates it with
// the factory that was registered for the element's GUI.
class CustomGui : public Dialog {
 public:
  // `mixed`: the selected objects have different ones, and this is the first.
  virtual void SetValue(const Value& value, bool mixed) = 0;
  virtual Value GetValue(bool& mixed) const = 0;
  // At 100 %.
  virtual Size PreferredSize() = 0;

 protected:
  // The user changed it. In a drag this comes at every step, and once with false at its end.
  void SendValue(const Value& value, bool in_drag = false);
  // Its preferred size is another one now.
  void SendLayoutChanged();

 private:
  friend class AttributePage;
  AttributePage* page_ = nullptr;
  int32_t parameter_ = 0;
};

}  // namespace host
