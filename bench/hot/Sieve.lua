local function countPrimes(limit)
  local isPrime, count = {}, 0
  for n = 1, limit do isPrime[n] = true end
  for n = 2, limit do
    if isPrime[n] then
      count = count + 1
      for multiple = n + n, limit, n do isPrime[multiple] = false end
    end
  end
  return count
end

local total = 0
for _ = 1, 60 do total = total + countPrimes(100000) end
print(total)
