local function class(update)
  local methods = {update = update}
  methods.__index = methods
  return methods
end

local classes = {
  class(function(self, dt) self.x = self.x + self.speed * dt end),
  class(function(self, dt)
    self.x = self.x + self.speed * dt
    if self.x > 10 or self.x < 0 then self.speed = -self.speed end
  end),
  class(function(self, dt)
    self.speed = self.speed - 9.8 * dt
    self.x = self.x + self.speed * dt
    if self.x < 0 then self.x, self.speed = 5.0, 5.0 end
  end),
}

local all = {}
for i = 0, 999 do all[i + 1] = setmetatable({x = i % 10 + 0.0, speed = 1.0 + i % 7}, classes[i % 3 + 1]) end
for _ = 1, 3000 do
  for i = 1, #all do all[i]:update(0.016) end
end
local total = 0
for i = 1, #all do total = total + all[i].x end
print(string.format("%.3f", total))
