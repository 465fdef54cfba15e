local words = {}
for i = 0, 4999 do words[i + 1] = "word" .. i end

local byWord, byNumber, seed = {}, {}, 1
for i = 0, 1499999 do
  seed = seed * 16807 % 2147483647
  local word = words[seed % 5000 + 1]
  byWord[word] = (byWord[word] or 0) + 1

  local number = seed % 20011 * 977
  if byNumber[number] then byNumber[number] = nil else byNumber[number] = i end
end
local total = 0
for word, count in pairs(byWord) do total = total + count * #word end
for _, value in pairs(byNumber) do total = total + value end
print(string.format("%.0f", total))
