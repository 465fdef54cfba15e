local function sort(items, low, high)
  while low < high do
    local pivot, i, j = items[low], low, high
    while i <= j do
      while items[i] < pivot do i = i + 1 end
      while items[j] > pivot do j = j - 1 end
      if i <= j then
        items[i], items[j] = items[j], items[i]
        i, j = i + 1, j - 1
      end
    end
    sort(items, low, j)
    low = i
  end
end

local items, seed = {}, 1
for i = 1, 400000 do
  seed = seed * 16807 % 2147483647
  items[i] = seed % 1000000
end
sort(items, 1, #items)
local check = 0
for _, item in ipairs(items) do check = (check * 31 + item) % 1000000007 end
print(check)
