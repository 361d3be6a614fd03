#pragma once

#include "windows/gadget.h"
#include "windows/scroller.h"

namespace host {

// Gadgets in columns and rows. Hidden ones take no cell.
class GroupGadget final : public Gadget {
 public:
  GroupGadget(int32_t id, const GroupStyle& style);

  void Add(std::shared_ptr<Gadget> gadget);
  void Empty();
  // Brings a gadget inside it into sight.
  void Reveal(const Gadget& gadget);

  void Place(const Rectangle& frame) override;
  bool Input(const InputEvent& event) override;
  void Prepare() override;
  void SceneChanged() override;
  void LookChanged() override;
  void Enter(Window& window, Gadget* parent) override;
  void Leave() override;
  Gadget* Find(const std::function<bool(Gadget&)>& is_it) override;
  Gadget* At(Point place) override;

 private:
  // The columns or rows of a grid, as lengths.
  struct Track {
    int need = 0;
    bool grows = false;
  };
  struct Grid {
    std::vector<std::shared_ptr<Gadget>> gadgets;  // those in sight
    std::vector<Track> columns, rows;
  };
  Grid Measure();
  Rectangle Inner(const Rectangle& frame) const;
  Size OwnNeed() override;
  void Draw(Canvas& canvas, const Rectangle& seen) override;

  const GroupStyle style_;
  std::vector<std::shared_ptr<Gadget>> gadgets_;
  Scroller scroller_;
};

}  // namespace host
