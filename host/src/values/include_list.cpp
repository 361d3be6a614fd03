/*
 * Stores a list of linked objects with flags as custom data, which can be compared, written and
 * read back. Write puts the count before the pairs, and Read relies on that order.
 */
#include "host/include_list.h"

#include <algorithm>

#include "host/sequential_file.h"

namespace host {

int IncludeList::Compare(const CustomData& other) const {
  const auto& theirs = static_cast<const IncludeList&>(other).entries;
  // Entries are ordered by the marker their link aims at, then by flags, so no object needs to be
  // resolved.
  const auto is_less = [](const Entry& a, const Entry& b) {
    return std::pair(a.object.Target(), a.flags) < std::pair(b.object.Target(), b.flags);
  };
  if (entries == theirs) return 0;
  return std::lexicographical_compare(entries.begin(), entries.end(), theirs.begin(), theirs.end(), is_less)
             ? -1
             : 1;
}

bool IncludeList::Write(SequentialFile& file) const {
  file.Write(static_cast<int64_t>(entries.size()));
  for (const Entry& entry : entries) {
    file.Write(entry.object);
    file.Write(entry.flags);
  }
  return true;
}

bool IncludeList::Read(SequentialFile& file, int) {
  // A bad count gives 0 here and marks the file as failed, which the caller has to check.
  entries.resize(file.ReadCount());
  for (Entry& entry : entries) {
    entry.object = file.Read<Link>();
    entry.flags = file.Read<int32_t>();
  }
  return true;
}

}  // namespace host
