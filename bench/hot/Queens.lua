local size, columns = 10, {}

local function isFree(row, column)
  for above = 1, row - 1 do
    local taken = columns[above]
    if taken == column or taken - above == column - row or taken + above == column + row then return false end
  end
  return true
end

local function place(row)
  if row > size then return 1 end
  local count = 0
  for column = 1, size do
    if isFree(row, column) then
      columns[row] = column
      count = count + place(row + 1)
    end
  end
  return count
end

print(place(1) + place(1) + place(1))
