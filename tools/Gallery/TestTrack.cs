/*
 * Builds a straight course along the z axis from boxes and one curved mesh, and puts a steerable
 * marble at its start. Build lays the stretches end to end, so the end and height of one must
 * match the start of the next. The Add methods make the parts, Mover drives the lift and the
 * turntable by the clock, and ArrowKeys turns key states into a direction. The camera is made
 * before the marble, because the marble, its follower and the Helper on the camera's object are
 * tied together in AddMarble.
 */
using Rollendra.Engine.Graphics;
using Rollendra.Engine.Input;
using Rollendra.Engine.Physics;
using Rollendra.Game.Data;
using Rollendra.Game.Input;
using Rollendra.Game.Objects;
using Rollendra.Game.Shell;

namespace Rollendra.Tools.Galleries;

/// <summary>
/// A track to feel the marble by hand: each stretch shows one thing. Arrow keys steer, Backspace leads back to the start.
/// </summary>
public static class TestTrack
{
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
        Atmosphere.UseBackground(Palette.Blue.Background);
        Atmosphere.FogStart = 39;
        Atmosphere.FogEnd = 69;
        Light.MakeSun();
        AddMarble(new Vector3(0, Radius, 2), AddCamera());

        // Flush blocks, then every second one a millimetre higher, then steps of 0.05.
        AddBlocks(0, 14, (_, _) => 0);
        // Columns start at -3 and z at 14, so the sum stays positive and the remainder is 0 or 1,
        // never -1.
        AddBlocks(14, 24, (x, z) => (x + z) % 2 * 0.001f);
        // Rises from 0.05 at z = 24 to 0.4 at z = 31, the height at which the slide begins.
        AddBlocks(24, 32, (_, z) => (z - 23) * 0.05f);
        AddSlide(32, 0.4f, 50, -3);

        // Drops of 0.3, 0.7, 1.5 and 3 units.
        var height = -3f;
        var start = 50;
        // The first drop is zero, so the first plate lies level with the slide's end at -3. The
        // tops are then -3, -3.3, -4, -5.5 and -8.5, and the last plate ends at z = 75, where the
        // ice begins.
        foreach (var drop in new[] { 0, 0.3f, 0.7f, 1.5f, 3 })
        {
            height -= drop;
            AddPlate("Step", start, start + 5, height, floor);
            start += 5;
        }

        AddPlate("Ice", 75, 83, height, ice).Surface = Surface.Ice();
        AddPlate("Landing", 83, 87, height, floorAlt);
        // Travels four units up from -8.5 to -4.5, which is the top of the deck behind it.
        AddMover(AddPlate("Lift", 87, 91, height, accent), new Vector3(0, 4, 0), 0);
        AddPlate("Deck", 91, 95, height + 4, floor);
        // With a half width of 4 and a length of 8 the plate is square, so the middle of its seams
        // to the deck and the end plate stays closed at any angle.
        AddMover(AddPlate("Turntable", 95, 103, height + 4, accent, 4), Vector3.Zero, 40);
        AddPlate("End", 103, 109, height + 4, floorAlt);
    }

    private static Material Paint(string name, uint color) => new(name: name) { Color = Color.Rgb(color) };

    /// <summary>Blocks of one unit; their tops are as high as the function says.</summary>
    private static void AddBlocks(int from, int to, Func<int, int, float> height)
    {
        for (var z = from; z < to; z++)
        {
            for (var x = -HalfWidth; x < HalfWidth; x++)
            {
                // Makes a chequered floor of two by two blocks. Adding HalfWidth keeps the column
                // from being negative; integer division rounds towards zero, so without it -1, 0
                // and 1 would fall into one field three blocks wide.
                var tile = ((x + HalfWidth) / 2 + z / 2) % 2 == 0 ? floor : floorAlt;
                AddBox("Block", new Vector3(x + 0.5f, height(x, z) - 0.5f, z + 0.5f), Vector3.One, tile);
            }

            // The rims touch the blocks at x = -3 and 3 and stand half a unit above the floor.
            // Their height comes from column 0, so a height that depends on x is followed there
            // alone.
            foreach (var side in new[] { -1, 1 })
                AddBox("Rim", new Vector3(side * (HalfWidth + 0.25f), height(0, z), z + 0.5f), new Vector3(0.5f, 1, 1), rim);
        }
    }

    /// <summary>
    /// Takes the height of the upper face, not of the centre, so that neighbours can be lined up by
    /// their tops. The collider is returned for callers that give the plate a surface or a mover.
    /// </summary>
    private static BoxCollider AddPlate(string name, float from, float to, float top, Material material, float halfWidth = HalfWidth) =>
        AddBox(name, new Vector3(0, top - 0.5f, (from + to) / 2), new Vector3(halfWidth * 2, 1, to - from), material);

    private static BoxCollider AddBox(string name, Vector3 center, Vector3 size, Material top)
    {
        var item = new SceneObject(name);
        item.Transform.Position = center;
        item.Transform.LocalScale = size;
        item.AddComponent<MeshFilter>().SharedMesh = MeshShapes.Cube;
        item.AddComponent<MeshRenderer>().SharedMaterials = [top, top == rim ? rim : medium];
        return item.AddComponent<BoxCollider>();
    }

    /// <summary>A channel that swings to both sides on its way down. Its floor curves up into the walls.</summary>
    private static void AddSlide(float from, float top, float to, float bottom)
    {
        const int rows = 72, columns = 24;
        var mesh = new Mesh("Slide") { Vertices = new Vector3[(rows + 1) * (columns + 1)] };
        var triangles = new List<int>();
        for (var row = 0; row <= rows; row++)
        {
            var along = row / (float)rows;
            // The second sine fades the swing out at both ends, so the channel meets its
            // neighbours in the middle and heads straight on there. A quarter of the way down it
            // stands 1.41 to one side, at three quarters 1.41 to the other.
            var swing = MathF.Sin(along * MathF.Tau) * 2 * MathF.Sin(along * MathF.PI);
            for (var column = 0; column <= columns; column++)
            {
                var across = column / (float)columns * 2 - 1;
                // The sixth power keeps the floor almost flat: halfway to the edge it has risen by
                // 0.02, at the edge by 1.5.
                var wall = MathF.Pow(MathF.Abs(across), 6) * 1.5f;
                // Eases from 0 to 1 with no slope at either end, so the marble enters and leaves
                // level. Halfway along, the floor is at -1.3, midway between 0.4 and -3.
                var fall = (1 - MathF.Cos(along * MathF.PI)) / 2;
                var place = row * (columns + 1) + column;
                mesh.Vertices[place] =
                    new Vector3(across * HalfWidth + swing, top + (bottom - top) * fall + wall, from + (to - from) * along);
                // The last row and column have no neighbour to form a square with; they only
                // supply vertices to the squares before them.
                if (row == rows || column == columns) continue;
                triangles.AddRange([place, place + columns + 1, place + columns + 2, place, place + columns + 2, place + 1]);
            }
        }

        mesh.Triangles = [.. triangles];
        // Normals follow from the triangles, so these must be set first.
        mesh.RecalculateNormals();
        mesh.RecalculateBounds();
        var slide = new SceneObject("Slide");
        slide.AddComponent<MeshFilter>().SharedMesh = mesh;
        slide.AddComponent<MeshRenderer>().SharedMaterial = floorAlt;
        slide.AddComponent<MeshCollider>().Mesh = mesh;
    }

    /// <summary>
    /// The rigidbody is required, as the mover looks it up at each physics step. The way is the
    /// whole travel from the starting position, the turn is in degrees per second.
    /// </summary>
    private static void AddMover(Collider target, Vector3 way, float turn)
    {
        target.SceneObject.AddComponent<Rigidbody>().IsKinematic = true;
        var mover = target.SceneObject.AddComponent<Mover>();
        mover.Way = way;
        mover.Turn = turn;
    }

    private static Follow AddCamera()
    {
        var camera = new SceneObject("Camera") { Tag = Tags.MainCamera };
        var lens = camera.AddComponent<Camera>();
        lens.FieldOfView = 35;
        lens.BackgroundColor = Palette.Blue.Background;
        var follow = camera.AddComponent<Follow>();
        follow.Offset = new Vector3(0, 12, -14);
        follow.SmoothFollow = false;
        return follow;
    }

    /// <summary>
    /// The skin is attached before the first Revive, and the helper receives its ball here because
    /// its Start already reads it.
    /// </summary>
    private static void AddMarble(Vector3 place, Follow camera)
    {
        var ball = TemplateRegistry.Create("Entities/Actor/Ball");
        ball.Transform.Position = place;
        var entity = ball.GetComponent<GameEntity>()!;
        entity.Owner = Player.Defaults[0];
        entity.Camera = camera.GetComponent<Camera>();
        ball.AddComponent<HumanController>().Input = ball.AddComponent<ArrowKeys>();
        entity.Skin = TemplateRegistry.Create(SkinPath()).GetComponent<Skin>();
        entity.Skin!.Attach(entity);
        entity.Revive();
        camera.Following = ball.Transform;
        camera.SceneObject.AddComponent<Helper>().Ball = entity;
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
            // The cosine is stretched to run from -0.3 to 1.3 and then cut to 0 and 1, which makes
            // the rests: about 2.2 seconds at each end and 1.7 seconds for each way. The cubic
            // below softens the start and stop; a part of 0.25 becomes 0.16. Position and angle
            // come from the clock, so no error adds up.
            var part = Math.Clamp(0.5f - MathF.Cos((float)Clock.Time * 0.8f) * 0.8f, 0, 1);
            GetComponent<Rigidbody>()!.MoveTo(start + Way * (part * part * (3 - 2 * part)),
                Quaternion.AngleAxis(Turn * (float)Clock.Time, Vector3.Up));
        }
    }

    /// <summary>The skin that the command line asks for, or else the default one.</summary>
    private static string SkinPath()
    {
        // The slash makes the name match from the beginning of a path segment, so a skin whose
        // name merely ends in the same letters is passed over. An unknown name makes First throw.
        var wanted = "/" + (StartOptions.Current.Skin ?? "default");
        return TemplateRegistry.In("Entities/Actor/Skins").First(path => path.EndsWith(wanted, StringComparison.OrdinalIgnoreCase));
    }

    private sealed class ArrowKeys : InputManager
    {
        public override Vector2 GetInput(PlayerSlot slot)
        {
            var way = new Vector2(Axis(KeyCode.LeftArrow, KeyCode.RightArrow), Axis(KeyCode.DownArrow, KeyCode.UpArrow));
            // Two keys at once give a length of 1.41, which is cut to 1 so that diagonals steer no
            // harder. Opposite keys cancel out to zero.
            return way.Length > 1 ? way.Normalized : way;
        }

        private static int Axis(KeyCode less, KeyCode more) => (Keyboard.IsDown(more) ? 1 : 0) - (Keyboard.IsDown(less) ? 1 : 0);
    }

    /// <summary>Brings the marble back: where it broke, or where it lay a moment before it fell.</summary>
    private sealed class Helper : Component
    {
        private const float Pause = 1;
        private readonly CircularBuffer<Vector3> safe = new(4);
        private Vector3 start;
        private double lastTime;
        public GameEntity Ball = null!;

        protected override void Start()
        {
            start = Ball.Transform.Position;
            // Keeps the buffer from being empty if the marble falls before the first spot is
            // recorded.
            safe.Add(start);
            Ball.OnEntityKilled += force =>
            {
                // No force means a fall, so an earlier spot is used; a broken marble returns to
                // where it is now. The place is fixed before the pause, not after it.
                var place = force == Vector3.Zero ? safe.First() : Ball.Transform.Position;
                After(Wait.Seconds(Pause), () => PutBack(place));
            };
        }

        protected override void Update()
        {
            if (Keyboard.WentDown(KeyCode.Backspace)) PutBack(start);
            // The lowest floor is at -8.5, so a marble this deep has left the track. Checking that
            // it is alive keeps a falling marble from being killed again in the next frame.
            if (Ball.Alive && Ball.Transform.Position.y < -40) Ball.Kill();
            // Records a spot at most four times a second, and just while the marble touches
            // ground, so that it is not put back in mid-air. Four spots reach back at least 0.75
            // seconds.
            if (Clock.Time - lastTime < 0.25 || !Ball.Alive || !Ball.GetComponent<Ball>()!.Grounded) return;
            lastTime = Clock.Time;
            safe.Add(Ball.Transform.Position);
        }

        private void PutBack(Vector3 place)
        {
            Ball.Transform.Position = place;
            Ball.Revive();
        }
    }
}
