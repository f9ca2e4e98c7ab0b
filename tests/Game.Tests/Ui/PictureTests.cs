/*
 * Paints the interface without a visible window and checks the resulting pixels: masks, fading,
 * fonts, markup, textures, canvas modes and a whole gallery scene. A test builds shapes on the
 * shared canvas, takes a picture and then either reads single pixels or sums up the coverage of
 * some columns. A picture shows the state at the moment it is taken, so each change needs a new
 * one. The host is created for each test and disposed of after it.
 */
using Rollendra.Engine.App;
using Rollendra.Engine.Graphics;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Scene;
using Rollendra.Engine.Ui;
using Rollendra.Game.Ui;
using Rollendra.Tools.Galleries;
using Xunit;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Tests.Ui;

/// <summary>Looks at the painted pixels. The window is 200 wide and 100 high.</summary>
public sealed class PictureTests : IDisposable
{
    private static readonly Color red = Color.Rgb(0xFF0000);
    /// <summary>
    /// Field initializers run in the order of their declaration, so the host exists before the
    /// canvas is created.
    /// </summary>
    private readonly HeadlessHost host = new();
    private readonly Canvas canvas = Canvas.Create("Canvas");

    public PictureTests() => Screen.Resize(200, 100);

    public void Dispose() => host.Dispose();

    /// <summary>
    /// Row 0 is the lowest, so y grows upwards as in the layout.
    /// </summary>
    private static Color At(Texture2D picture, int x, int y) => picture.GetPixel(x, y);

    /// <summary>How many pixels are covered between two columns.</summary>
    private static float Ink(Texture2D picture, int from, int to)
    {
        // Adds up the alpha of whole columns, "to" not included. A half covered pixel counts 0.5,
        // and colour doesn't matter.
        var ink = 0f;
        for (var x = from; x < to; x++)
            for (var y = 0; y < picture.Height; y++) ink += picture.GetPixel(x, y).a;
        return ink;
    }

    [Fact]
    public void Masks_cut_off_what_lies_outside_them()
    {
        var mask = canvas.Add(Area()).At(Corner.BottomLeft, 10, 10, 60, 60);
        // A radius of 30 makes the 60 wide mask a circle around (40, 40). The point (12, 12) is
        // about 40 away from there and so outside, while (40, 15) is 25 away and inside.
        mask.SceneObject.AddComponent<Mask>().Radius = 30;
        mask.Add(Box(red)).At(Corner.BottomLeft, 0, 0, 150, 30);

        var picture = InterfacePicture.Take();
        Assert.Equal(red, At(picture, 40, 15)); // in the box
        Assert.Equal(Color.Clear, At(picture, 12, 12)); // in the mask's round corner
        Assert.Equal(Color.Clear, At(picture, 40, 45)); // above the box
        Assert.Equal(Color.Clear, At(picture, 90, 15)); // right of the mask
    }

    [Fact]
    public void A_canvas_group_fades_like_one_picture()
    {
        var group = canvas.Add(Area()).Fill().SceneObject.AddComponent<CanvasGroup>();
        group.Add(Box(Color.Black)).Fill();
        group.Add(Box(red)).Fill();
        group.Alpha = 0.5f;
        var color = At(InterfacePicture.Take(), 50, 50);
        // The red box hides the black one before the fading. If each box faded by itself, black
        // would darken the red and the alpha would be 0.75.
        Assert.Equal((1f, 0f), (color.r, color.g));
        Assert.Equal(0.5f, color.a, 0.01f);
    }

    [Theory]
    [InlineData("A", 0x41)]
    [InlineData("Ж", 0x416)]
    [InlineData("icon", 0xE5CA)]
    [InlineData("arrow", 0x2190)]
    [InlineData("ellipsis", 0x2026)]
    public void Every_font_paints_its_letters(string name, int letter)
    {
        foreach (var font in new[] { Style.TextFont, Style.LabelFont, Style.DisplayFont })
        {
            var label = canvas.Add(Text(char.ConvertFromUtf32(letter), new TextStyle(() => font, 60))).Fill();
            var painted = InterfacePicture.Take();
            // U+FFFF is not a character, so this picture shows what the font paints for a letter
            // it lacks. Ink alone wouldn't prove that a letter exists, because a placeholder has
            // ink too.
            label.Text = "\uFFFF";
            var missing = InterfacePicture.Take();
            // Otherwise this label would also be in the pictures of the next font.
            EngineObject.DestroyNow(label.SceneObject);

            Assert.True(Ink(painted, 0, 100) > 50, $"{font.Name} paints nothing for the {name}.");
            Assert.False(painted.Pixels.AsSpan().SequenceEqual(missing.Pixels), $"{font.Name} lacks the {name}.");
        }
    }

    [Fact]
    public void Markup_for_size_and_colour_can_be_nested()
    {
        const string text = "<color=#FF0000FF>I<size=50%>I</size></color>I <u>";
        var label = canvas.Add(Text(text, Style.Number)).Fill();
        var picture = InterfacePicture.Take();

        // the left edges of the letters
        var big = label.CaretAt(text.IndexOf('I')).x;
        var small = label.CaretAt(text.IndexOf("I</size>")).x;
        var last = label.CaretAt(text.LastIndexOf('I')).x;
        // Halfway between the first two carets lies the stroke of the big red I.
        Assert.Equal(red, At(picture, (int)((big + small) / 2), 50));
        Assert.Equal((small - big) / 2, last - small, 6f);
        Assert.True(Ink(picture, (int)last + 30, 200) > 100, "Unknown markup is shown as text.");
    }

    [Fact]
    public void Pictures_stand_upright_and_lose_their_colour()
    {
        // The lower half is red, the upper one white.
        var texture = new Texture2D(2, 2);
        texture.SetPixel(0, 0, red);
        texture.SetPixel(1, 0, red);
        texture.SetPixel(0, 1, Color.White);
        texture.SetPixel(1, 1, Color.White);
        texture.Apply();
        // Without blending, each of the four pixels fills a flat area of 100 by 50, so (50, 20) is
        // purely red, or white if the picture is upside down.
        texture.FilterMode = FilterMode.Point;
        var image = canvas.Add(Picture()).Fill();
        image.Texture = texture;
        Assert.Equal(red, At(InterfacePicture.Take(), 50, 20));
        image.Greyscale = 1;
        var grey = At(InterfacePicture.Take(), 50, 20);
        Assert.True(grey.r == grey.g && grey.g == grey.b && grey.r is > 0.1f and < 0.4f); // red is a dark colour

        // A locked card whose picture isn't loaded yet shows its colour in the same grey that the picture will have.
        image.Texture = null;
        image.Color = red;
        Assert.Equal(grey.g, At(InterfacePicture.Take(), 50, 20).g, 0.01f);
    }

    /// <summary>A countdown must look the same whether its letters are made anew or stretched.</summary>
    [Fact]
    public void Growing_and_shrinking_letters_keep_their_shape()
    {
        Screen.Resize(400, 400);
        var label = canvas.Add(Text("3", Style.Countdown, align: TextAlign.Center)).Fill();
        // Gives the label painted letters at its first size, before the sizes begin to change.
        InterfacePicture.Take();

        // The sizes go down to 40 and up again, so both directions are covered.
        foreach (var size in new[] { 390, 300, 150, 40, 120, 350 })
        {
            label.Size = size;
            var moving = InterfacePicture.Take();
            var still = InterfacePicture.Take(); // painted again at the same size
            Assert.Equal(Ink(still, 0, 400), Ink(moving, 0, 400), Ink(still, 0, 400) * 0.02f);
            // The left half is compared too, as letters that are shifted sideways would have the
            // same ink in total.
            Assert.Equal(Ink(still, 0, 200), Ink(moving, 0, 200), Ink(still, 0, 200) * 0.03f);
        }
    }

    [Fact]
    public void A_canvas_can_lie_in_the_viewport_of_a_camera_or_in_the_world()
    {
        // The viewport, the right half of the window, cuts off the rest of the box.
        var camera = new SceneObject("Camera").AddComponent<Camera>();
        camera.Viewport = new Rect(0.5f, 0, 0.5f, 1);
        canvas.Mode = CanvasMode.Viewport;
        canvas.Camera = camera;
        // The viewport begins at column 100 and the box 50 further left, so column 95 would be red
        // if nothing were cut off.
        canvas.Add(Box(red)).Fill(left: -50);
        var picture = InterfacePicture.Take();
        Assert.Equal((Color.Clear, red), (At(picture, 95, 50), At(picture, 105, 50)));

        // The board is 2 units wide. Where it is, the camera sees 2 units from top to bottom, so a unit has 50 pixels.
        // It's in the middle of the window, from column 50 to 150.
        canvas.Mode = CanvasMode.World;
        camera.Viewport = new Rect(0, 0, 1, 1);
        // This angle is twice the arctangent of 0.5, so at the distance of 2 the camera sees 2 * 2
        // * 0.5 = 2 units in height.
        camera.FieldOfView = 53.1301f;
        var board = (RectTransform)canvas.Transform;
        board.SizeDelta = new Vector2(200, 100);
        // 200 * 0.01 gives the board's width of 2 units.
        board.LocalScale = new Vector3(0.01f, 0.01f, 0.01f);
        // Takes back the 50 on the left, so that the box is exactly as large as the board.
        board.GetChild(0).GetComponent<Shape>()!.Fill();
        board.Position = new Vector3(0, 0, 2);
        picture = InterfacePicture.Take();
        Assert.Equal((Color.Clear, red, red, Color.Clear),
            (At(picture, 48, 50), At(picture, 52, 50), At(picture, 148, 50), At(picture, 152, 50)));

        // The board is now behind the camera and must not be painted.
        camera.Transform.LookAt(new Vector3(0, 0, -1));
        Assert.Equal(0, Ink(InterfacePicture.Take(), 0, 200));
    }

    [Fact]
    public void The_gallery_fills_the_window_and_logs_no_errors()
    {
        Screen.Resize(1280, 720);
        // Listens before anything is registered or loaded, so that problems during the start count
        // as well.
        using var heard = new LogRecorder();
        Subsystems.Register();
        GalleryScenes.Register();
        SceneManager.Load("Gallery");
        host.Step(0.5f);
        foreach (var page in new[] { "Devices", "Interface" })
        {
            // The search includes inactive objects, so a page is found even while it is hidden.
            SceneManager.FindAll<RectTransform>(includeInactive: true).Find(item => item.Name == page)!.SceneObject.Active = true;
            host.Step(0.5f);
        }

        var picture = InterfacePicture.Take();
        Assert.Empty(heard.Problems);
        // Each pixel has four values with alpha as the last. 255 everywhere means that the scene
        // leaves no gap in the window.
        Assert.All(picture.Pixels.Where((_, i) => i % 4 == 3), alpha => Assert.Equal(255, alpha));
    }
}
