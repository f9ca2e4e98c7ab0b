/*
 * Builds a straight course along the z axis out of primitive boxes and one generated mesh, with a
 * marble to drive over it. Build places the stretches by their start and end in z, and each one
 * begins where the previous one ends, so a changed length or height has to be carried on to those
 * behind it. At run time, Push steers the marble, Mover animates the lift and the turntable, and
 * Chase keeps the camera on the marble.
 */
using Rollendra.Engine.Graphics;
using Rollendra.Engine.Input;
using Rollendra.Engine.Physics;

namespace Rollendra.Game.Scenes;

/// <summary>A track to feel the physics by hand: each stretch shows one thing. Arrow keys push the marble, Backspace puts it back.</summary>
public static class TestTrack
{
    /// <summary>
    /// World radius of the marble. AddMarble scales a collider of radius 1 by it, and Build uses it
    /// as the starting height, so the marble touches the floor at height 0.
    /// </summary>
    private const float Radius = 0.41f;
    private const int HalfWidth = 3;

    private static readonly Material floor = Paint("Floor", 0xC8DDF0);
    private static readonly Material floorAlt = Paint("FloorAlt", 0x98C0E2);
    private static readonly Material medium = Paint("Medium", 0x2F639E);
    private static readonly Material rim = Paint("Light", 0xECF4FA);
    private static readonly Material accent = Paint("Accent", 0xFF7B3A);
    private static readonly Material ice = Paint("Ice", 0xF4FBFF);

    public static void Build()
    {
        Light.MakeSun();
        var marble = AddMarble(new Vector3(0, Radius, 2));
        var camera = new SceneObject("Camera") { Tag = Tags.MainCamera };
        camera.AddComponent<Camera>().FieldOfView = 35;
        camera.AddComponent<Chase>().Target = marble;

        // Flush blocks, then every second one a millimetre higher, then steps of 0.05.
        AddBlocks(0, 14, (_, _) => 0);
        // The sum of x and z is positive from z = 14 on, so the remainder is 0 or 1 here, although
        // x starts at -3.
        AddBlocks(14, 24, (x, z) => (x + z) % 2 * 0.001f);
        // The tops rise from 0.05 at z = 24 to 0.4 at z = 31, which is the height at which the
        // slide begins.
        AddBlocks(24, 32, (_, z) => (z - 23) * 0.05f);
        AddSlide(32, 0.4f, 50, -3);

        // Drops of 0.3, 0.7, 1.5 and 3 units.
        var height = -3f;
        var start = 50;
        // The leading 0 puts the first plate level with the end of the slide. The tops are -3,
        // -3.3, -4, -5.5 and -8.5, and the last plate ends at z = 75, where the ice begins.
        foreach (var drop in new[] { 0, 0.3f, 0.7f, 1.5f, 3 })
        {
            height -= drop;
            AddPlate("Step", start, start + 5, height, floor);
            start += 5;
        }

        AddPlate("Ice", 75, 83, height, ice).Surface = Surface.Ice();
        AddPlate("Landing", 83, 87, height, floorAlt);
        // The lift travels 4 units up, from the level of the landing to that of the deck.
        AddMover(AddPlate("Lift", 87, 91, height, accent), new Vector3(0, 4, 0), 0);
        AddPlate("Deck", 91, 95, height + 4, floor);
        // With a half width of 4, the plate is a square of 8 by 8, so it fills its gap in z again
        // after each quarter turn.
        AddMover(AddPlate("Turntable", 95, 103, height + 4, accent, 4), Vector3.Zero, 40);
        AddPlate("End", 103, 109, height + 4, floorAlt);
    }

    private static Material Paint(string name, uint color) => new(name: name) { Color = Color.Rgb(color) };

    /// <summary>Blocks of one unit; their tops are as high as the function says.</summary>
    private static void AddBlocks(int from, int to, Func<int, int, float> height)
    {
        for (var z = from; z < to; z++)
        {
            // Dividing by 2 before adding gives both colours in squares of two by two blocks.
            // Adding HalfWidth first keeps the x part from going negative.
            for (var x = -HalfWidth; x < HalfWidth; x++)
                AddBox("Block", new Vector3(x + 0.5f, height(x, z) - 0.5f, z + 0.5f), Vector3.One, ((x + HalfWidth) / 2 + z / 2) % 2 == 0 ? floor : floorAlt);
            // The rim takes its height from the column at x = 0 and is centred on that top, so it
            // stands half a unit above it.
            foreach (var side in new[] { -1, 1 })
                AddBox("Rim", new Vector3(side * (HalfWidth + 0.25f), height(0, z), z + 0.5f), new Vector3(0.5f, 1, 1), rim);
        }
    }

    /// <summary>
    /// The plate is one unit thick, so its centre lies half a unit below the requested top. Callers
    /// use the returned collider to set a surface or attach a Mover.
    /// </summary>
    private static BoxCollider AddPlate(string name, float from, float to, float top, Material material, float halfWidth = HalfWidth) =>
        AddBox(name, new Vector3(0, top - 0.5f, (from + to) / 2), new Vector3(halfWidth * 2, 1, to - from), material);

    private static BoxCollider AddBox(string name, Vector3 center, Vector3 size, Material top)
    {
        var item = new SceneObject(name);
        item.Transform.Position = center;
        item.Transform.LocalScale = size;
        item.AddComponent<MeshFilter>().SharedMesh = MeshShapes.Cube;
        // The sides get the medium colour, except on rims, which have one colour all over.
        item.AddComponent<MeshRenderer>().SharedMaterials = [top, top == rim ? rim : medium];
        return item.AddComponent<BoxCollider>();
    }

    /// <summary>A channel that swings to both sides on its way down. Its floor curves up into the walls.</summary>
    private static void AddSlide(float from, float top, float to, float bottom)
    {
        // The grid has one more vertex than cells in each direction: 73 rows of 25 vertices.
        const int rows = 72, columns = 24;
        var mesh = new Mesh("Slide") { Vertices = new Vector3[(rows + 1) * (columns + 1)] };
        var triangles = new List<int>();
        for (var row = 0; row <= rows; row++)
        {
            var along = row / (float)rows;
            // The second sine fades the swing out at both ends, so the channel meets its
            // neighbours centred and straight. A quarter of the way down it is shifted by about
            // 1.41, halfway by 0, and at three quarters by about -1.41.
            var swing = MathF.Sin(along * MathF.Tau) * 2 * MathF.Sin(along * MathF.PI);
            for (var column = 0; column <= columns; column++)
            {
                var across = column / (float)columns * 2 - 1;
                // The sixth power keeps the middle nearly flat: halfway to the edge the wall is
                // only about 0.02 high, at the edge 1.5.
                var wall = MathF.Pow(MathF.Abs(across), 6) * 1.5f;
                // Eases from 0 to 1 with no slope at either end, so the marble enters and leaves
                // the slide level.
                var fall = (1 - MathF.Cos(along * MathF.PI)) / 2;
                var place = row * (columns + 1) + column;
                mesh.Vertices[place] = new Vector3(across * HalfWidth + swing, top + (bottom - top) * fall + wall, from + (to - from) * along);
                // The last row and column only close the neighbouring cells. A cell starting there
                // would use vertices outside the grid or from the wrong row.
                if (row == rows || column == columns) continue;
                triangles.AddRange([place, place + columns + 1, place + columns + 2, place, place + columns + 2, place + 1]);
            }
        }

        mesh.Triangles = [.. triangles];
        // Normals are derived from the triangles, so these have to be assigned first.
        mesh.RecalculateNormals();
        mesh.RecalculateBounds();
        var slide = new SceneObject("Slide");
        slide.AddComponent<MeshFilter>().SharedMesh = mesh;
        slide.AddComponent<MeshRenderer>().SharedMaterial = floorAlt;
        slide.AddComponent<MeshCollider>().Mesh = mesh;
    }

    private static void AddMover(Collider target, Vector3 way, float turn)
    {
        // A kinematic body follows MoveTo and isn't pushed away by the marble.
        target.SceneObject.AddComponent<Rigidbody>().IsKinematic = true;
        var mover = target.SceneObject.AddComponent<Mover>();
        (mover.Way, mover.Turn) = (way, turn);
    }

    private static Rigidbody AddMarble(Vector3 place)
    {
        var marble = new SceneObject("Marble");
        marble.Transform.Position = place;
        marble.Transform.LocalScale = Vector3.One * Radius;
        var sphere = marble.AddComponent<SphereCollider>();
        (sphere.Radius, sphere.Surface) = (1, Surface.Marble());
        marble.AddComponent<ConstantForce>().Force = new Vector3(0, -50, 0);
        marble.AddComponent<Push>();
        AddPart(marble, MeshShapes.Sphere, Vector3.One * 2, accent);
        AddPart(marble, MeshShapes.Cylinder, new Vector3(2.02f, 0.3f, 2.02f), rim);

        var body = marble.AddComponent<Rigidbody>();
        // Without this, a limit on spin could hold back a rolling marble: at speed 10 it turns at
        // about 24 radians per second.
        body.MaxAngularVelocity = float.PositiveInfinity;
        body.AngularDrag = 4;
        return body;
    }

    private static void AddPart(SceneObject marble, Mesh mesh, Vector3 scale, Material material)
    {
        var part = new SceneObject(mesh.Name, marble.Transform);
        part.Transform.LocalScale = scale;
        part.AddComponent<MeshFilter>().SharedMesh = mesh;
        part.AddComponent<MeshRenderer>().SharedMaterial = material;
    }

    /// <summary>Goes to and fro, with a rest at both ends, or turns at a steady pace.</summary>
    private sealed class Mover : Component
    {
        public Vector3 Way;
        public float Turn;
        private Vector3 start;

        protected override void Start() => start = Transform.Position;

        protected override void PhysicsStep()
        {
            // The cosine term runs from -0.3 to 1.3, and clamping the excess makes the rests of
            // about 2.2 seconds at both ends. A full cycle takes about 7.9 seconds and starts at
            // the lower end of the way.
            var part = Math.Clamp(0.5f - MathF.Cos((float)Clock.Time * 0.8f) * 0.8f, 0, 1);
            // The polynomial softens starting and stopping. Position and angle come from the
            // clock, not from the previous step, so no error builds up.
            GetComponent<Rigidbody>()!.MoveTo(start + Way * (part * part * (3 - 2 * part)), Quaternion.AngleAxis(Turn * (float)Clock.Time, Vector3.Up));
        }
    }

    /// <summary>Drives the marble along the ground, as quick to answer as in the game.</summary>
    private sealed class Push : Component
    {
        private const float Strength = 22.4f, TopSpeed = 10;
        private Vector3 start;

        protected override void Start() => start = Transform.Position;

        protected override void PhysicsStep()
        {
            var body = GetComponent<Rigidbody>()!;
            if (Keyboard.IsDown(KeyCode.Backspace) || body.Position.y < -40)
            {
                body.Position = start;
                // Clearing the spin as well keeps the marble from rolling off after it is put
                // back.
                body.Velocity = body.AngularVelocity = Vector3.Zero;
            }

            // Opposite keys cancel out, and normalizing keeps a diagonal push as strong as a
            // straight one.
            var wanted = new Vector3(Axis(KeyCode.LeftArrow, KeyCode.RightArrow), 0, Axis(KeyCode.DownArrow, KeyCode.UpArrow)).Normalized;
            // Only horizontal speed is steered and limited. The vertical part is put back at the
            // end, so falling is left to the physics.
            var before = body.Velocity with { y = 0 };
            var after = before + wanted * (Strength * Clock.StepLength);
            // Pushing can't raise the speed above 10, but a marble that is already faster isn't
            // slowed to it: at 14 the limit is 14, and the keys can still change its direction.
            var limit = MathF.Max(before.Length, TopSpeed);
            if (after.Length > limit) after = after.Normalized * limit;
            body.Velocity = after with { y = body.Velocity.y };
        }

        private static int Axis(KeyCode less, KeyCode more) => (Keyboard.IsDown(more) ? 1 : 0) - (Keyboard.IsDown(less) ? 1 : 0);
    }

    private sealed class Chase : Component
    {
        private static readonly Vector3 offset = new(0, 11, -13);
        public Rigidbody Target = null!;

        protected override void AfterUpdate()
        {
            // Only the position is followed, because the marble's rotation would make the camera
            // tumble.
            Transform.Position = Target.Transform.Position + offset;
            Transform.LookAt(Target.Transform.Position + new Vector3(0, 0, 2));
        }
    }
}
