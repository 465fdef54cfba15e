local sqrt = math.sqrt

local function advance(bodies, dt)
  local count = #bodies
  for i = 1, count do
    local a = bodies[i]
    for j = i + 1, count do
      local b = bodies[j]
      local dx, dy, dz = a.x - b.x, a.y - b.y, a.z - b.z
      local squared = dx * dx + dy * dy + dz * dz + 0.01
      local pull = dt / (squared * sqrt(squared))
      a.vx = a.vx - dx * b.mass * pull
      a.vy = a.vy - dy * b.mass * pull
      a.vz = a.vz - dz * b.mass * pull
      b.vx = b.vx + dx * a.mass * pull
      b.vy = b.vy + dy * a.mass * pull
      b.vz = b.vz + dz * a.mass * pull
    end
  end
  for i = 1, count do
    local body = bodies[i]
    body.x = body.x + dt * body.vx
    body.y = body.y + dt * body.vy
    body.z = body.z + dt * body.vz
  end
end

local bodies = {}
for i = 0, 4 do
  bodies[i + 1] = {x = 3.0 * i, y = 0.0, z = 0.1 * i, vx = 0.0, vy = i == 0 and 0.0 or sqrt(40 / (3 * i)), vz = 0.0,
                   mass = i == 0 and 40.0 or 0.01}
end
for _ = 1, 80000 do advance(bodies, 0.001) end
print(string.format("%.6f", bodies[5].x))
