local size, inside = 600, 0
for y = 0, size - 1 do
  for x = 0, size - 1 do
    local cr, ci, zr, zi, i = 2.0 * x / size - 1.5, 2.0 * y / size - 1.0, 0.0, 0.0, 0
    while i < 50 and zr * zr + zi * zi <= 4.0 do
      local next = zr * zr - zi * zi + cr
      zi = 2.0 * zr * zi + ci
      zr = next
      i = i + 1
    end
    if i == 50 then inside = inside + 1 end
  end
end
print(inside)
