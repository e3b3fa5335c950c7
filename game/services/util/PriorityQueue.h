// Hands out first what ranks first: a binary heap with room for a fixed number of elements.
//
//   PriorityQueue<int> queue(16, 0);  // 0: smallest first, else largest first
//   for (int element : queue) …       // in the order in which Pop would hand them out; they all stay
#pragma once

#include <algorithm>
#include <functional>
#include <iterator>
#include <stdexcept>
#include <utility>
#include <vector>

namespace Pelko {

template <class T>
class PriorityQueue {
 public:
  using Comparer = std::function<int(const T&, const T&)>;  // below 0 when the first one ranks first

  PriorityQueue(int maxSize, Comparer comparer) : comparer_(std::move(comparer)), maxSize_(Room(maxSize)) {
    heap_.reserve(maxSize_);
  }
  PriorityQueue(int maxSize, int type)
      : PriorityQueue(maxSize, type == 0 ? Comparer([](const T& x, const T& y) { return ThreeWay(x, y); })
                                         : Comparer([](const T& x, const T& y) { return ThreeWay(y, x); })) {}

  int Count() const { return static_cast<int>(heap_.size()); }
  bool Contains(const T& x) const { return std::find(heap_.begin(), heap_.end(), x) != heap_.end(); }
  void Clear() { heap_.clear(); }

  void Push(T x) {
    if (heap_.size() == maxSize_) throw std::length_error("the priority queue is full");
    std::size_t slot = heap_.size();
    heap_.push_back(x);
    while (slot > 0) {
      const std::size_t parent = (slot - 1) / 2;
      if (comparer_(heap_[parent], x) < 1) break;
      heap_[slot] = std::move(heap_[parent]);
      slot = parent;
    }
    heap_[slot] = std::move(x);
  }

  const T& Peek() const {
    if (heap_.empty()) throw std::out_of_range("the priority queue is empty");
    return heap_.front();
  }

  T Pop() {
    T first = Peek();
    const T last = std::move(heap_.back());
    heap_.pop_back();
    if (heap_.empty()) return first;
    std::size_t slot = 0;
    for (std::size_t child = 1; child < heap_.size(); child = 2 * slot + 1) {
      if (child + 1 < heap_.size() && comparer_(heap_[child + 1], heap_[child]) < 0) ++child;
      if (comparer_(heap_[child], last) >= 0) break;
      heap_[slot] = std::move(heap_[child]);
      slot = child;
    }
    heap_[slot] = last;
    return first;
  }

  std::vector<T> ToArray() const {
    std::vector<T> sorted;
    sorted.reserve(heap_.size());
    for (PriorityQueue rest = *this; rest.Count() > 0;) sorted.push_back(rest.Pop());
    return sorted;
  }

  // A walk over the elements as they are at its begin.
  class Enumerator {
   public:
    explicit Enumerator(std::vector<T> elements) : elements_(std::move(elements)) {}
    const T& operator*() const { return elements_[at_]; }
    Enumerator& operator++() {
      ++at_;
      return *this;
    }
    bool operator==(std::default_sentinel_t) const { return at_ == elements_.size(); }

   private:
    std::vector<T> elements_;
    std::size_t at_ = 0;
  };
  Enumerator begin() const { return Enumerator(ToArray()); }
  std::default_sentinel_t end() const { return {}; }

 private:
  static int ThreeWay(const T& x, const T& y) { return x < y ? -1 : y < x ? 1 : 0; }
  static std::size_t Room(int maxSize) {
    if (maxSize < 0) throw std::invalid_argument("a priority queue can't have less than no room");
    return static_cast<std::size_t>(maxSize);
  }

  Comparer comparer_;
  std::size_t maxSize_;
  std::vector<T> heap_;  // each element ranks before its children, at 2i + 1 and 2i + 2, or as they do
};

}  // namespace Pelko
