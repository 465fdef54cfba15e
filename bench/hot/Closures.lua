local function counter(step)
  local count = 0
  return function(ticks)
    count = count + step * ticks
    return count
  end
end

local counters, total = {}, 0
for i = 0, 999 do counters[i + 1] = counter(i % 5) end
for tick = 0, 4999 do
  for i = 1, #counters do total = total + counters[i](2) end
  for i = tick % 20, 999, 20 do counters[i + 1] = counter(i % 7) end
end
print(string.format("%.0f", total))
