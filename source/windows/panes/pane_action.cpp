/*
 * Packs a pane's click into a host container and unpacks it again in the dialog. Both directions
 * go through the same set of keys, so a field added to one has to be added to the other.
 */
#include "windows/panes/pane_action.h"

namespace halvo {

host::Container ToContainer(const PaneAction& action, const PaneActionKeys& keys) {
  host::Container container;
  container.Set(keys.action, action.action);
  container.Set(keys.value, action.value);
  container.Set(keys.second_value, action.second_value);
  container.Set(keys.third_value, action.third_value);
  container.Set(keys.double_click, action.double_click);
  container.Set(keys.right_button, action.right_button);
  return container;
}

// The keys have to be those that the pane sent with; under others, a click reads as action 0.
PaneAction ReadPaneAction(const host::Container& container, const PaneActionKeys& keys) {
  return {
      .action = container.GetInt(keys.action),
      .value = container.GetInt(keys.value),
      .second_value = container.GetInt(keys.second_value),
      .third_value = container.GetInt(keys.third_value),
      .double_click = container.GetBool(keys.double_click),
      .right_button = container.GetBool(keys.right_button),
  };
}

}  // namespace halvo
