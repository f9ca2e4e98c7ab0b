/*
 * Builds one scene with rows of exhibits on a chequered floor, extra cameras that watch them, and
 * three interface pages on top. Build sets up background, sun and main camera, places the rows,
 * then the cameras and the level stage. Pages has to come last, because it searches the finished
 * scene for the cameras that draw to the screen and for the camera shaker. After that the page
 * buttons switch pages and cameras on and off, while small nested components turn, circle and wave
 * their exhibits every frame.
 */
using Rollendra.Engine.Audio;
using Rollendra.Engine.Graphics;
using Rollendra.Engine.Ui;
using Rollendra.Game.Templates;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;
using static Rollendra.Tools.Galleries.SceneParts;

namespace Rollendra.Tools.Galleries;

/// <summary>Shows everything that the engine can show, read and play: the world, the interface and the devices, each on a page.</summary>
public static class Gallery
{
    /// <summary>
    /// Distance between two rows of exhibits along z. Build starts them at 6.5, 3.3, 0.1 and -3.1,
    /// all from x = -7.5.
    /// </summary>
    private const float Row = 3.2f;
    private static readonly Palette colors = Palette.Blue;

    public static void Build()
    {
        Atmosphere.UseBackground(colors.Background);
        Atmosphere.FogStart = 60;
        Atmosphere.FogEnd = 110;
        Light.MakeSun();
        var camera = Camera(new Vector3(11, 21, -16), new Vector3(1, 0, 0));
        camera.BackgroundColor = colors.Background;
        // The shaker and the listener are found by type later: AddWorldKeys looks for the shaker
        // and takes the camera from its object, and the sounds of DeviceGallery are placed around
        // the listener.
        camera.SceneObject.AddComponent<CameraShaker>();
        camera.SceneObject.AddComponent<AudioListener>();
        Floors();
        Materials(new Vector3(-7.5f, 0, 6.5f));
        Marbles(new Vector3(-7.5f, 0, 6.5f - Row));
        Effects(new Vector3(-7.5f, 0, 6.5f - 2 * Row));
        Lamps(new Vector3(-7.5f, 0, 6.5f - 3 * Row));
        Cameras();
        LevelStage.Build();
        Pages();
    }

    private static void Pages()
    {
        // Cameras with a target texture are left out, so the board's camera keeps drawing
        // whichever page is open. The list is taken once, before the pages are built, so a camera
        // made later, such as the one for the live picture, is not switched by Open.
        var views = SceneManager.FindAll<Camera>().Where(camera => camera.TargetTexture is null).ToList();
        var canvas = Area().Named("Pages").OnLayer(UiLayer.Race);
        var pages = new[] { Page("World"), Page("Interface"), Page("Devices") };
        RectTransform Page(string name) => canvas.Add(Area()).Named(name).Fill();
        InterfaceGallery.Build(pages[1]);
        DeviceGallery.Build(pages[2]);
        AddWorldKeys(pages[0]);
        string[] icons = [GoogleIcons.landscape, GoogleIcons.palette, GoogleIcons.videogame_asset];
        for (var i = 0; i < pages.Length; i++)
        {
            // Each pass needs a variable of its own for the handler. A handler that used pages[i]
            // would read i after the loop, when it is 3 and past the end of the array.
            var page = pages[i];
            // The buttons hang on the canvas and not on a page, so they stay when the pages
            // change. They stand at x = 68, 188 and 308.
            canvas.Add(RoundButton(icons[i], 48)).At(Corner.TopLeft, 68 + i * 120, 40, 96, 96).OnClick += () => Open(page);
        }

        // Called only once all pages are filled. It hides the second and third and leaves the
        // world in view.
        Open(pages[0]);

        void Open(RectTransform chosen)
        {
            foreach (var page in pages) page.SceneObject.Active = page == chosen;
            // The other two pages lay a background over their whole area, so the world's cameras
            // draw only while the first page is open.
            foreach (var view in views) view.Enabled = chosen == pages[0];
        }
    }

    private static void AddWorldKeys(Component page)
    {
        var shaker = SceneManager.Find<CameraShaker>()!;
        // Row is the imported widget method here. The constant of the same name cannot be invoked,
        // so the compiler passes over it in a call.
        var row = page.Add(Row(16)).At(Corner.BottomLeft, 68, 40, 1200, 80);
        row.Add(PushButton(GoogleIcons.vibration, "SHAKE", style: Style.SmallButton)).Sized(240, 80)
            .OnClick += () => shaker.ShakeOnce(6, 6, 0.1f, 1);

        // The class name is needed, because this class has its own Picture method, which hides the
        // imported one.
        var shot = page.Add(Widgets.Picture()).At(Corner.BottomLeft, 68, 160, 480, 270);
        // Hidden until the first shot, since it has no texture before that.
        shot.SceneObject.Active = false;
        shot.Radius = 16;
        row.Add(PushButton(GoogleIcons.photo_camera, "SOFT SHOT", style: Style.SmallButton)).Sized(300, 80).OnClick += () =>
        {
            shot.SceneObject.Active = true;
            shot.Texture = SoftShot(shaker.GetComponent<Camera>()!);
        };
        var quality = row.Add(PushButton(GoogleIcons.tune, "", style: Style.SmallButton)).Sized(300, 80);
        // Steps through the values 0, 1 and 2 and back to 0, so it relies on the quality levels
        // being numbered that way.
        quality.OnClick += () => ShowQuality((QualityLevel)(((int)Quality.Level + 1) % 3));
        // Only the label is filled in here. Calling ShowQuality would also assign the level again.
        quality.Text = $"{Quality.Level}".ToUpperInvariant();

        void ShowQuality(QualityLevel level)
        {
            Quality.Level = level;
            quality.Text = $"{level}".ToUpperInvariant();
        }
    }

    /// <summary>A single picture with a blur filter, rendered at once.</summary>
    private static RenderTexture SoftShot(Camera camera)
    {
        // The main camera is borrowed: it gets the filter and a target, draws one picture and is
        // put back before the method returns. DestroyNow takes the filter away at once, so that
        // the camera's next ordinary picture is not blurred too.
        var blur = camera.SceneObject.AddComponent<BlurFilter>();
        var picture = new RenderTexture(640, 360);
        camera.TargetTexture = picture;
        camera.Render();
        camera.TargetTexture = null;
        EngineObject.DestroyNow(blur);
        return picture;
    }

    private static void Floors()
    {
        // Tiles of 2 by 2 whose tops lie at height 0. Both x and z are even, so half their sum
        // goes up by one from tile to tile and its lowest bit picks the colour: (-10, -8) gives
        // -9, an odd tile, and (-8, -8) gives -8, an even one. The bit test also works for
        // negative numbers, where % 2 would give -1.
        for (var x = -10; x < 10; x += 2)
            for (var z = -8; z < 8; z += 2)
                Box(new(x, -0.5f, z), new(x + 2, 0, z + 2), ((x + z) / 2 & 1) == 0 ? colors.Floor : colors.FloorAlt);
        // A slab that begins where the tiles end, at -0.5, and stays one unit inside their edge.
        Box(new(-9, -2, -7), new(9, -0.5f, 7), colors.Medium);
        // Low walls along the two long sides, half a unit higher than the floor.
        Box(new(-10.5f, -0.5f, -8.5f), new(10.5f, 0.5f, -8), colors.Light);
        Box(new(-10.5f, -0.5f, 8), new(10.5f, 0.5f, 8.5f), colors.Light);
    }

    private static void Materials(Vector3 start)
    {
        var checker = Picture((x, y) => (x / 16 + y / 16) % 2 == 0 ? Color.White : Color.Rgb(0x96A0F0));
        // Every cell of 16 by 16 pixels gets one round hole about 5.5 pixels in radius. At the
        // cell's middle (8, 8) the squared distance is 0, below 30, so alpha is 0. At its corner
        // it is 128 and the colour stays solid. Cutout mode then makes the holes visible.
        var holes = Picture((x, y) =>
            Color.Rgb(0xFF7B3A).WithAlpha((x % 16 - 8) * (x % 16 - 8) + (y % 16 - 8) * (y % 16 - 8) < 30 ? 0 : 1));
        // A normal map: red and green hold the tilt, where 0.5 means none. The sine moves both
        // between 0.2 and 0.8 and repeats every 16 pixels, so four whole waves fit into the
        // picture and its edges meet.
        var dents = Picture((x, y) =>
            new Color(0.5f + 0.3f * MathF.Sin(x * MathF.Tau / 16), 0.5f + 0.3f * MathF.Sin(y * MathF.Tau / 16), 1));
        Material[] shown =
        [
            Colored(0xFF5533),
            With(Colored(0xFFFFFF), material => material.MainTexture = checker),
            With(Colored(0xFFFFFF), material => material.MainTexture = holes, MaterialExtensions.Mode.Cutout),
            With(Colored(0x5CB725), material => material.Color = material.Color.WithAlpha(0.5f), MaterialExtensions.Mode.Fade),
            With(Colored(0x3333FF), material => material.Color = material.Color.WithAlpha(0.4f), MaterialExtensions.Mode.Transparent),
            new Material(Material.Unlit) { Color = Color.Rgb(0xFFC445) },
            With(Colored(0xB9C2CC), material =>
            {
                material.SetKeyword("_NORMALMAP", true);
                material.SetTexture("_BumpMap", dents);
            }),
            With(Colored(0x202020), material =>
            {
                material.SetKeyword("_EMISSION", true);
                material.SetColor("_EmissionColor", Color.Rgb(0x30C0FF));
            }),
        ];
        // The cubes are 1.2 wide and stand 2.1 apart, which leaves gaps of 0.9. The height of 0.6
        // is half a cube, so they rest on the floor. The same material is passed twice to cover
        // both parts of the cube.
        for (var i = 0; i < shown.Length; i++)
            Show(MeshShapes.Cube, start + new Vector3(i * 2.1f, 0.6f, 0), shown[i], shown[i]).Transform.LocalScale = Vector3.One * 1.2f;
    }

    /// <summary>
    /// Changes the given material and returns that same one, so a whole exhibit fits into one entry
    /// of the array. The blend mode is set last and is opaque unless another is asked for.
    /// </summary>
    private static Material With(Material material, Action<Material> settle, MaterialExtensions.Mode mode = MaterialExtensions.Mode.Opaque)
    {
        settle(material);
        material.SetupMaterialWithBlendMode(mode);
        return material;
    }

    /// <summary>
    /// Calls paint once for each of the 64 by 64 pixels, and Apply follows when all of them are
    /// set. The patterns repeat every 16 or 32 pixels, so they fit a whole number of times.
    /// </summary>
    private static Texture2D Picture(Func<int, int, Color> paint)
    {
        var picture = new Texture2D(64, 64);
        for (var y = 0; y < 64; y++)
            for (var x = 0; x < 64; x++) picture.SetPixel(x, y, paint(x, y));
        picture.Apply();
        return picture;
    }

    private static void Marbles(Vector3 start)
    {
        // The place in this array is also the number of the look, through the cast below. The cast
        // is not checked, so a colour added here needs a look with the same number.
        uint[] players = [0xFF3333, 0x3333FF, 0xFFFF33, 0x5CB725, 0xFFFFFF];
        for (var i = 0; i < players.Length; i++)
        {
            var marble = Marble(start + new Vector3(i * 2, 0.7f, 0), (MarbleLook)i, Color.Rgb(players[i]), 0.7f);
            marble.SceneObject.AddComponent<Turning>().Degrees = new Vector3(40, 25, 0);
        }

        var squashed = Marble(start + new Vector3(10.5f, 0.5f, 0), MarbleLook.Plastic, Color.Rgb(0xFF7B3A), 0.7f);
        squashed.Transform.LocalScale = new Vector3(0.85f, 0.5f, 0.85f);

        var outlined = Marble(start + new Vector3(13, 0.7f, 0), MarbleLook.Glass, Color.Rgb(0x18A79C), 0.7f);
        outlined.SceneObject.AddComponent<Outline>().Color = Color.Rgb(0xFFC445);
        var cube = Show(MeshShapes.Cube, start + new Vector3(15.5f, 0.5f, 0), colors.Medium, colors.Medium);
        cube.SceneObject.AddComponent<Outline>().Width = 2;
    }

    private static void Effects(Vector3 start)
    {
        EffectTemplates.DustTrail().Transform.Position = start + new Vector3(0, 0.2f, 0);
        var sparks = EffectTemplates.Sparks();
        sparks.Transform.SetPositionAndRotation(start + new Vector3(2.5f, 0.3f, 0), Quaternion.Euler(-50, 60, 0));
        sparks.Emission = true;
        sparks.Rate = 60;
        EffectTemplates.Snow().Transform.Position = start + new Vector3(8, 6, 0);

        var runner = Marble(start + new Vector3(5, 0.5f, 0), MarbleLook.Metal, Color.Rgb(0x3333FF));
        // The runner has to stand in its place before this, because Circling takes the position it
        // finds in Awake as the middle of its circle.
        runner.SceneObject.AddComponent<Circling>().Radius = 1;
        var trail = runner.SceneObject.AddComponent<TrailRenderer>();
        trail.StartColor = Color.Rgb(0xFF7B3A);
        // The same colour with alpha 0, so the trail fades out without changing its hue.
        trail.EndColor = Color.Rgb(0xFF7B3A).WithAlpha(0);

        var line = new SceneObject("Line").AddComponent<LineRenderer>();
        line.Points = [.. Enumerable.Range(0, 40).Select(i => start + new Vector3(8 + i * 0.06f, 0.8f + MathF.Sin(i * 0.4f) * 0.4f, 0))];
        line.Width = 0.12f;
        line.Color = Color.Rgb(0xFF3333);
        line.RoundEnds = true;

        var text = new SceneObject("Text").AddComponent<WorldText>();
        text.Transform.SetPositionAndRotation(start + new Vector3(13.2f, 0.9f, 0), Quaternion.Euler(25, -30, 0));
        text.Text = "Rollendra";
        text.Size = new Vector2(4, 1.4f);
        text.AutoSize = true;
        text.OutlineColor = colors.Interface;
        text.OutlineWidth = 0.6f;
        text.ShadowEnabled = true;
        // Raised slightly above the floor, since two surfaces at the same height would flicker.
        Strip(start + new Vector3(5, 0.015f, -1.6f));
    }

    private static void Strip(Vector3 place)
    {
        var material = new Material(Material.SpeedStrip);
        material.SetColor("_PrimaryColor", colors.Accent.Color);
        material.SetColor("_SecondaryColor", colors.Medium.Color);
        Show(MeshShapes.Quad, place, material).Transform.LocalScale = new Vector3(2, 1, 1.2f);
    }

    private static void Lamps(Vector3 start)
    {
        Lamp(start + new Vector3(1, 2.5f, 0), LightType.Point, 0xFF5020);
        // Each lamp hangs over a body at the same x: the point light over the cylinder and the
        // spot light over the sphere. Only the spot light has its shadows set here.
        Lamp(start + new Vector3(5, 4, 0), LightType.Spot, 0xFFDD5A).Shadows = LightShadows.Hard;
        Show(MeshShapes.Sphere, start + new Vector3(5, 1, 0), colors.White);
        Show(MeshShapes.Cylinder, start + new Vector3(1, 0.5f, 0), colors.White);
        var sheet = new SceneObject("Waves");
        // The filter must be there before Waves is added, because Waves fetches it in Awake and
        // gives it the mesh.
        sheet.AddComponent<MeshFilter>();
        sheet.AddComponent<MeshRenderer>().SharedMaterial = colors.Accent;
        sheet.AddComponent<Waves>();
        sheet.Transform.Position = start + new Vector3(9, 0.7f, 0);
    }

    private static Light Lamp(Vector3 place, LightType type, uint color)
    {
        var lamp = new SceneObject("Lamp").AddComponent<Light>();
        lamp.Type = type;
        lamp.Color = Color.Rgb(color);
        lamp.Intensity = 2;
        lamp.Range = 7;
        // Set for both types, though only the spot light uses the angle and the downward turn. A
        // point light shines the same way in all directions.
        lamp.SpotAngle = 50;
        lamp.Transform.SetPositionAndRotation(place, Quaternion.Euler(90, 0, 0));
        return lamp;
    }

    /// <summary>A map from above in the corner, and a board that shows what a third camera sees in grey.</summary>
    private static void Cameras()
    {
        var map = Camera(new Vector3(0, 30, 0), Vector3.Zero);
        // Straight down, the view runs along the up axis and aiming at a point leaves the turn
        // around it open, so the rotation is given outright.
        map.Transform.Rotation = Quaternion.Euler(90, 0, 0);
        map.Orthographic = true;
        map.OrthographicSize = 9;
        map.Depth = 1;
        // In fractions of the screen. 0.78 + 0.2 leaves 0.02 free at the side, the same as the
        // margin of 0.02 at the other edge.
        map.Viewport = new Rect(0.78f, 0.02f, 0.2f, 0.26f);
        map.BackgroundColor = colors.Interface;

        var watcher = Camera(new Vector3(0, 3, -9), new Vector3(0, 0, 2), 50);
        // Must be set before the board's material below reads it. It also keeps this camera out of
        // the list that Pages makes.
        watcher.TargetTexture = new RenderTexture(320, 200);
        watcher.BackgroundColor = colors.Background;
        watcher.SceneObject.AddComponent<GreyscaleFilter>();
        // Unlit, so the board shows the camera's picture as it is and the lamps do not shade it.
        var board = Show(MeshShapes.Quad, new Vector3(6, 1.9f, -6), new Material(Material.Unlit) { MainTexture = watcher.TargetTexture });
        board.Transform.SetPositionAndRotation(board.Transform.Position, Quaternion.Euler(-65, -35, 0));
        board.Transform.LocalScale = new Vector3(3.2f, 1, 2);
        Signs(map);
    }

    /// <summary>A text that only one camera's view shows, and a sign that stands in the world.</summary>
    private static void Signs(Camera map)
    {
        var inView = Area().Named("Map Name").OnLayer(UiLayer.Race).GetComponent<Canvas>()!;
        inView.Mode = CanvasMode.Viewport;
        inView.Camera = map;
        inView.Add(Text("MAP", Style.Countdown)).At(Corner.TopLeft, 60, 0, 900, 400).Size = 200;

        var inWorld = Canvas.Create("Sign");
        inWorld.Mode = CanvasMode.World;
        var place = inWorld.Rect();
        place.SizeDelta = new Vector2(300, 120);
        // Brings interface units down to the size of the world: 300 by 120 becomes 3 by 1.2.
        place.LocalScale = Vector3.One * 0.01f;
        place.SetPositionAndRotation(new Vector3(-8.5f, 1, -5.5f), Quaternion.Euler(40, -30, 0));
        inWorld.Add(Box(Style.Players[0], 30)).Fill();
        inWorld.Add(Text("SIGN", Style.Number, align: TextAlign.Center)).Fill();
    }

    /// <summary>
    /// Turns its object by Degrees each second, whatever the frame rate. The new step is multiplied
    /// from the left, so it turns around fixed axes and not around those of the object.
    /// </summary>
    private sealed class Turning : Component
    {
        public Vector3 Degrees;

        protected override void Update() => Transform.Rotation = Quaternion.Euler(Degrees * Clock.Delta) * Transform.Rotation;
    }

    /// <summary>
    /// Moves its object on a level circle around the place where it woke up. Each position comes
    /// from the clock and not from the previous position, so errors do not add up. One round takes
    /// 2π / 4, about 1.6 seconds.
    /// </summary>
    private sealed class Circling : Component
    {
        public float Radius;
        private Vector3 middle;

        protected override void Awake() => middle = Transform.Position;

        protected override void Update()
        {
            var (sine, cosine) = MathF.SinCos((float)Clock.Time * 4);
            Transform.Position = middle + new Vector3(cosine, 0, sine) * Radius;
        }
    }

    /// <summary>A mesh whose corners move every frame.</summary>
    private sealed class Waves : Component
    {
        private const int Cells = 16;
        private Mesh mesh = null!;
        private Vector3[] corners = [];

        protected override void Awake()
        {
            // 16 cells in a row need 17 corners, which makes 289 corners in all.
            const int row = Cells + 1;
            corners = new Vector3[row * row];
            // The remainder counts along x and the quotient along z. The step is 3 / 16, and
            // taking off 1.5 centres the sheet: column 0 lies at -1.5 and column 16 at 1.5.
            for (var i = 0; i < corners.Length; i++)
                corners[i] = new Vector3(i % row, 0, i / row) * (3f / Cells) - new Vector3(1.5f, 0, 1.5f);
            var triangles = new List<int>();
            for (var z = 0; z < Cells; z++)
                for (var x = 0; x < Cells; x++)
                {
                    // The corner a and its neighbour a + 1 lie in one row, and the corners 17
                    // further on lie in the next. The first cell gives the triangles 0, 17, 1 and
                    // 1, 17, 18. Both run round the same way, so the whole sheet faces one side.
                    var a = z * (Cells + 1) + x;
                    triangles.AddRange([a, a + Cells + 1, a + 1, a + 1, a + Cells + 1, a + Cells + 2]);
                }

            mesh = new Mesh("Waves") { Vertices = corners, Triangles = [.. triangles] };
            // Set once by hand, since Update moves the corners without working out new bounds. The
            // height of 1 leaves room for waves between -0.25 and 0.25.
            mesh.Bounds = new Bounds(Vector3.Zero, new Vector3(3, 1, 3));
            GetComponent<MeshFilter>()!.SharedMesh = mesh;
        }

        protected override void Update()
        {
            var time = (float)Clock.Time * 4;
            // Only y changes. The wave is worked out from x and z, which stay as Awake set them,
            // so the sheet keeps its shape however long it runs.
            for (var i = 0; i < corners.Length; i++)
                corners[i].y = 0.25f * MathF.Sin(corners[i].x * 3 + time) * MathF.Cos(corners[i].z * 2);
            // The moved corners have to be handed over before the normals are worked out, or the
            // light would follow the previous shape.
            mesh.Vertices = corners;
            mesh.RecalculateNormals();
        }
    }
}
