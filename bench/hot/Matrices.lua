local function make(size, seed)
  local rows = {}
  for i = 1, size do
    rows[i] = {}
    for j = 1, size do rows[i][j] = ((i - 1) * seed + j - 1) % 7 - 2.0 end
  end
  return rows
end

local size = 250
local a, b, total = make(size, 3), make(size, 5), 0.0
for i = 1, size do
  local row = a[i]
  for j = 1, size do
    local sum = 0.0
    for k = 1, size do sum = sum + row[k] * b[k][j] end
    total = total + sum
  end
end
print(string.format("%.0f", total))
