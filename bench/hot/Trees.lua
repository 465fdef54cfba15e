local function grow(depth)
  if depth == 0 then return {} end
  return {grow(depth - 1), grow(depth - 1)}
end

local function count(node)
  if not node[1] then return 1 end
  return 1 + count(node[1]) + count(node[2])
end

local old, total = grow(15), 0
for _ = 1, 200 do total = total + count(grow(12)) end
print(total + count(old))
