local find, sub, upper, byte = string.find, string.sub, string.upper, string.byte
local total = 0
for round = 0, 39 do
  local pieces = {}
  for i = 0, 4999 do pieces[i + 1] = "item" .. (i + round) .. ";" end
  local text = table.concat(pieces)

  local start = 1
  while true do
    local stop = find(text, ";", start, true)
    if not stop then break end
    local word = upper(sub(text, start, stop - 1))
    if word ~= "ITEM77" then total = total + #word end
    start = stop + 1
  end
  for i = 1, #text do
    if byte(text, i) == 55 then total = total + 1 end
  end
end
print(total)
