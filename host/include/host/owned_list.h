// An ordered list that owns its members, each of which knows its neighbours.
#pragma once

#include <list>
#include <memory>

namespace host {

template <typename T>
class OwnedList;

// Base of a class whose objects live in an OwnedList.
template <typename T>
class Listed {
 public:
  T* Next() const {
    if (!list_) return nullptr;
    const auto next = std::next(place_);
    return next == list_->items_.end() ? nullptr : next->get();
  }

 protected:
  // Out of whatever list holds it.
  std::unique_ptr<T> TakeOut() { return list_ ? list_->Remove(place_->get()) : nullptr; }

 private:
  friend class OwnedList<T>;
  OwnedList<T>* list_ = nullptr;
  typename std::list<std::unique_ptr<T>>::iterator place_;
};

template <typename T>
class OwnedList {
 public:
  OwnedList() = default;
  OwnedList(const OwnedList&) = delete;
  OwnedList& operator=(const OwnedList&) = delete;

  T* First() const { return items_.empty() ? nullptr : items_.front().get(); }
  T* Last() const { return items_.empty() ? nullptr : items_.back().get(); }
  size_t Size() const { return items_.size(); }
  bool Contains(const T* item) const { return item && item->list_ == this; }

  // At the front without a predecessor; a predecessor from another list counts as the last one here.
  T* InsertAfter(std::unique_ptr<T> item, const T* predecessor) {
    auto before = items_.begin();
    if (predecessor) before = Contains(predecessor) ? std::next(predecessor->place_) : items_.end();
    T* raw = item.get();
    raw->place_ = items_.insert(before, std::move(item));
    raw->list_ = this;
    return raw;
  }
  T* Append(std::unique_ptr<T> item) { return InsertAfter(std::move(item), Last()); }

  std::unique_ptr<T> Remove(T* item) {
    if (!Contains(item)) return nullptr;
    std::unique_ptr<T> owned = std::move(*item->place_);
    items_.erase(item->place_);
    item->list_ = nullptr;
    return owned;
  }

 private:
  friend class Listed<T>;
  std::list<std::unique_ptr<T>> items_;
};

}  // namespace host
