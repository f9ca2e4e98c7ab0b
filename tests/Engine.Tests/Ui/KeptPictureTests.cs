/*
 * Compares what a long-lived painter shows, with its cached pictures, with a picture painted from
 * nothing. Paint draws the current scene into the window surface, and DifferenceToFreshPicture
 * paints the same scene with a new painter and returns the largest difference of any colour
 * channel. One test changes random items over thousands of frames, while the others build small
 * scenes for opacity, raised elements and moving stickers. The painter must be the same throughout
 * a test, because only then can an outdated picture come up.
 */
using Rollendra.Engine.App;
using Rollendra.Engine.Graphics;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Scene;
using Rollendra.Engine.Ui;
using SkiaSharp;
using Xunit;

namespace Rollendra.Engine.Tests.Ui;

/// <summary>The painter keeps pictures of elements that don't change. Such a picture must never be shown after a change.</summary>
public sealed class KeptPictureTests : IDisposable
{
    private readonly HeadlessHost host = new();
    private readonly Painter painter = new(null);
    private readonly SKSurface window = SKSurface.Create(new SKImageInfo(160, 120, SKColorType.Rgba8888, SKAlphaType.Premul));
    /// <summary>
    /// The fixed seed gives the same scene and the same changes in every run, so a failure can be
    /// repeated.
    /// </summary>
    private readonly SeededRandom random = new(7);
    private readonly List<SceneObject> items = [];
    private readonly Texture2D texture = new(2, 2);

    /// <summary>
    /// The screen gets the size of both surfaces, so positions in the canvas match their pixels.
    /// </summary>
    public KeptPictureTests() => Screen.Resize(160, 120);

    public void Dispose()
    {
        window.Dispose();
        painter.Dispose();
        host.Dispose();
    }

    /// <summary>
    /// The cast cuts off the fraction. For a count of 8 the range ends at 7.99, so the result is 0
    /// to 7 and can't reach the count itself.
    /// </summary>
    private int RandomIndex(int count) => (int)random.Range(0, count - 0.01f);

    private Vector2 RandomPoint(float x, float y) => new(random.Range(0f, x), random.Range(0f, y));

    /// <summary>
    /// The opacity is at least 0.3, so a new colour can't make an item vanish by itself.
    /// </summary>
    private Color RandomColor() => new(random.Range(0f, 1f), random.Range(0f, 1f), random.Range(0f, 1f), random.Range(0.3f, 1f));

    /// <summary>Adds five groups of eleven items. Some groups have masks, some items the texture.</summary>
    private void AddItems()
    {
        var canvas = Canvas.Create("Canvas").Transform;
        var group = canvas;
        for (var i = 0; i < 60; i++)
        {
            // Items 0, 12, 24, 36 and 48 are groups in the canvas, and the items after each one
            // become its children. Of these groups, 0, 24 and 48 get a mask.
            var isGroup = i % 12 == 0;
            var item = SceneObject.WithRect($"Item {i}", isGroup ? canvas : group);
            ((RectTransform)item.Transform).Pin(Vector2.Zero, RandomPoint(100, 80), new Vector2(40, 30));
            if (isGroup)
            {
                group = item.Transform;
                item.AddComponent<CanvasGroup>();
                if (i % 24 == 0) item.AddComponent<Mask>();
            }

            // Nine items share the texture: 3, 10, 17 and so on up to 59. A change to it must
            // reach all of them, although nothing about the items themselves changes.
            if (i % 7 == 3) item.AddComponent<Image>().Texture = texture;
            else item.AddComponent<Shape>().Color = RandomColor();
            items.Add(item);
        }
    }

    private void ChangeRandomItem()
    {
        var item = items[RandomIndex(items.Count)];
        // The changes cover look, place, size, visibility and paint order, since each of them
        // makes a kept picture outdated in its own way.
        switch (RandomIndex(8))
        {
            case 0: item.GetComponent<Graphic>()!.Color = RandomColor(); break;
            case 1: ((RectTransform)item.Transform).AnchoredPosition = RandomPoint(100, 80); break;
            case 2: ((RectTransform)item.Transform).SizeDelta = RandomPoint(80, 60); break;
            case 3: item.Active = !item.Active; break;
            case 4: item.Transform.SiblingIndex = RandomIndex(5); break;
            // Few items have a group or a mask. When the condition fails, the switch goes on to
            // the default case and changes the texture, so something is changed in any case.
            case 5 when item.GetComponent<CanvasGroup>() is { } group: group.Alpha = random.Range(0f, 1f); break;
            case 6 when item.GetComponent<Mask>() is { } mask: mask.Radius = random.Range(0f, 20f); break;
            default:
                texture.SetPixel(RandomIndex(2), RandomIndex(2), RandomColor());
                texture.Apply();
                break;
        }
    }

    private void Paint()
    {
        // The last frame has to go, or half-transparent items would be painted over themselves and
        // grow more opaque.
        window.Canvas.Clear(SKColors.Transparent);
        painter.Canvas = window.Canvas;
        Canvases.Paint(painter);
    }

    /// <summary>The largest difference to a picture that is painted anew, up to 255.</summary>
    private int DifferenceToFreshPicture()
    {
        using var repainted = SKSurface.Create(new SKImageInfo(160, 120, SKColorType.Rgba8888, SKAlphaType.Premul));
        // This painter starts without any kept picture, so it can't repeat a mistake that the
        // other one has cached.
        using var fresh = new Painter(null) { IsSingleFrame = true };
        fresh.Canvas = repainted.Canvas;
        Canvases.Paint(fresh);
        // The pixels are read in place from the surfaces, so both surfaces must live until the
        // comparison is done.
        using var a = window.PeekPixels();
        using var b = repainted.PeekPixels();
        var shownPixels = a.GetPixelSpan<byte>();
        var expectedPixels = b.GetPixelSpan<byte>();
        var largest = 0;
        for (var i = 0; i < shownPixels.Length; i++) largest = Math.Max(largest, Math.Abs(shownPixels[i] - expectedPixels[i]));
        return largest;
    }

    [Fact]
    public void Cached_pictures_look_as_if_everything_were_painted_anew()
    {
        AddItems();
        // Ten rounds of 400 frames make 50 changes. The pauses between them last from none to 130
        // frames, so pictures are dropped both when they are new and when they have long been in
        // use.
        for (var frame = 0; frame < 4000; frame++)
        {
            // Now and then something changes, at times several things in a row, and then nothing for a while.
            var isChanged = frame % 400 is 130 or 131 or 150 or 260 or 399;
            if (isChanged) ChangeRandomItem();
            Paint();
            // Each change is checked in its own frame, where an outdated picture would show first.
            // The frames between are sampled. A difference of 3 in 255 leaves room for rounding
            // when a kept picture is blended.
            if (isChanged || frame % 10 == 0) Assert.InRange(DifferenceToFreshPicture(), 0, 3);
        }

        // Without this check the test would also pass if the painter never kept a picture and
        // painted everything anew.
        Assert.True(painter.CachedPictureCount > 0, "Nothing was ever kept.");
    }

    [Fact]
    public void A_shrinking_text_is_as_opaque_as_its_group()
    {
        // The fonts belong to the game, so they are missing here.
        LoggedErrors.Allow("the default font takes its place");
        var item = SceneObject.WithRect("Text", Canvas.Create("Canvas").Transform);
        item.AddComponent<CanvasGroup>().Alpha = 0.5f;
        var text = item.AddComponent<Label>();
        (text.Text, text.Size) = ("I", 100);
        // The text is painted at two sizes with the same painter, so what it kept from the first
        // frame could affect the second.
        for (var i = 0; i < 2; i++)
        {
            item.Transform.LocalScale *= 0.9f;
            Paint();
        }

        // Half of 255, like the group's alpha.
        using var pixels = window.PeekPixels();
        // The colours are premultiplied, so no colour channel exceeds the opacity and the largest
        // byte is an opacity. If the group's alpha were applied twice, it would be about 64.
        var mostOpaque = 0;
        foreach (var level in pixels.GetPixelSpan<byte>()) mostOpaque = Math.Max(mostOpaque, level);
        Assert.InRange(mostOpaque, 126, 129);
    }

    [Fact]
    public void A_raised_element_covers_its_page_but_nothing_above_the_page()
    {
        // All elements fill the canvas. Shapes are white.
        var canvas = Canvas.Create("Canvas").Transform;
        var page = AddElement(canvas);
        var control = AddElement(page);
        AddElement(control).SceneObject.AddComponent<RedRaised>();
        // This white shape comes after the control in the page and would normally cover it. The
        // raised element must still show above it.
        AddElement(page).SceneObject.AddComponent<Shape>();
        Paint();
        Assert.Equal(SKColors.Red, PaintedColor());

        // This shape comes after the whole page, so being raised within the page doesn't help
        // against it.
        AddElement(canvas).SceneObject.AddComponent<Shape>();
        Paint();
        Assert.Equal(SKColors.White, PaintedColor());

        static Transform AddElement(Transform parent)
        {
            var element = (RectTransform)SceneObject.WithRect("Element", parent).Transform;
            element.Stretch();
            return element;
        }

        SKColor PaintedColor()
        {
            using var pixels = window.PeekPixels();
            // The elements fill the canvas, so one pixel is enough to tell which of them is on
            // top.
            return pixels.GetPixelColor(20, 20);
        }
    }

    [Fact]
    public void A_moving_sticker_shows_every_change_of_its_children()
    {
        var sticker = SceneObject.WithRect("Sticker", Canvas.Create("Canvas").Transform).AddComponent<Sticker>();
        var part = SceneObject.WithRect("Part", sticker.Transform).AddComponent<Shape>();
        part.Rect.Pin(Vector2.One / 2, Vector2.Zero, new Vector2(40, 30));
        // The changes run one after the other on the same sticker and add up. The last one adds a
        // child, which a picture of the old children would lack.
        Action[] changes =
        [
            () => part.Color = RandomColor(),
            () => part.Rect.AnchoredPosition = new Vector2(6, 4),
            () => part.Rect.SizeDelta = new Vector2(20, 10),
            () => sticker.Transform.LocalScale = Vector3.One * 2,
            () => SceneObject.WithRect("Other", sticker.Transform).AddComponent<Shape>(),
        ];
        foreach (var change in changes)
        {
            change();
            // Several frames follow each change, so the picture is checked both right after it and
            // while it is reused. The sticker moves in each of them, which must not hide that its
            // content has changed.
            for (var frame = 0; frame < 4; frame++)
            {
                sticker.Transform.Position += Vector3.Right;
                Paint();
                Assert.InRange(DifferenceToFreshPicture(), 0, 3);
            }

            // The sticker has a cached picture.
            Assert.NotNull(sticker.Picture);
        }
    }

    private sealed class RedRaised : Graphic
    {
        protected internal override bool IsRaised => true;

        /// <summary>
        /// Clearing fills the canvas whatever the size, so the colour on screen depends only on
        /// when this element is painted.
        /// </summary>
        protected internal override void Paint(Painter painter, Vector2 size) => painter.Canvas.Clear(SKColors.Red);
    }
}
