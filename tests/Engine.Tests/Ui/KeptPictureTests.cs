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
    private readonly SeededRandom random = new(7);
    private readonly List<SceneObject> items = [];
    private readonly Texture2D texture = new(2, 2);

    public KeptPictureTests() => Screen.Resize(160, 120);

    public void Dispose()
    {
        window.Dispose();
        painter.Dispose();
        host.Dispose();
    }

    private int Pick(int count) => (int)random.Range(0, count - 0.01f);

    private Vector2 RandomPoint(float x, float y) => new(random.Range(0f, x), random.Range(0f, y));

    private Color RandomColor() => new(random.Range(0f, 1f), random.Range(0f, 1f), random.Range(0f, 1f), random.Range(0.3f, 1f));

    private void Build()
    {
        var parent = Canvas.Create("Canvas").Transform;
        for (var i = 0; i < 60; i++)
        {
            var item = SceneObject.WithRect($"Item {i}", i % 12 == 0 ? parent : items[i / 12 * 12].Transform);
            ((RectTransform)item.Transform).Pin(Vector2.Zero, RandomPoint(100, 80), new Vector2(40, 30));
            if (i % 12 == 0)
            {
                item.AddComponent<CanvasGroup>();
                if (i % 24 == 0) item.AddComponent<Mask>();
            }

            if (i % 7 == 3) item.AddComponent<Image>().Texture = texture;
            else item.AddComponent<Shape>().Color = RandomColor();
            items.Add(item);
        }
    }

    private void Change()
    {
        var item = items[Pick(items.Count)];
        switch (Pick(8))
        {
            case 0: item.GetComponent<Graphic>()!.Color = RandomColor(); break;
            case 1: ((RectTransform)item.Transform).AnchoredPosition = RandomPoint(100, 80); break;
            case 2: ((RectTransform)item.Transform).SizeDelta = RandomPoint(80, 60); break;
            case 3: item.Active = !item.Active; break;
            case 4: item.Transform.SiblingIndex = Pick(5); break;
            case 5 when item.GetComponent<CanvasGroup>() is { } group: group.Alpha = random.Range(0f, 1f); break;
            case 6 when item.GetComponent<Mask>() is { } mask: mask.Radius = random.Range(0f, 20f); break;
            default:
                texture.SetPixel(Pick(2), Pick(2), RandomColor());
                texture.Apply();
                break;
        }
    }

    private void Paint()
    {
        window.Canvas.Clear(SKColors.Transparent);
        painter.Canvas = window.Canvas;
        Canvases.Paint(painter);
    }

    private int LargestDifference()
    {
        using var repainted = SKSurface.Create(new SKImageInfo(160, 120, SKColorType.Rgba8888, SKAlphaType.Premul));
        using var fresh = new Painter(null) { Once = true };
        fresh.Canvas = repainted.Canvas;
        Canvases.Paint(fresh);
        using var a = window.PeekPixels();
        using var b = repainted.PeekPixels();
        var shownPixels = a.GetPixelSpan<byte>();
        var expectedPixels = b.GetPixelSpan<byte>();
        var largest = 0;
        for (var i = 0; i < shownPixels.Length; i++) largest = Math.Max(largest, Math.Abs(shownPixels[i] - expectedPixels[i]));
        return largest;
    }

    [Fact]
    public void Looks_as_if_everything_were_painted_anew()
    {
        Build();
        for (var frame = 0; frame < 4000; frame++)
        {
            // Now and then something changes, at times several things in a row, and then nothing for a while.
            var isChanged = frame % 400 is 130 or 131 or 150 or 260 or 399;
            if (isChanged) Change();
            Paint();
            if (isChanged || frame % 10 == 0) Assert.InRange(LargestDifference(), 0, 3);
        }

        Assert.True(painter.KeptPictures > 0, "Nothing was ever kept.");
    }

    [Fact]
    public void A_text_that_shrinks_fades_no_faster_than_its_group()
    {
        // The fonts belong to the game, so they are missing here.
        LoggedErrors.Allow("the default font takes its place");
        var item = SceneObject.WithRect("Text", Canvas.Create("Canvas").Transform);
        item.AddComponent<CanvasGroup>().Alpha = 0.5f;
        var text = item.AddComponent<Label>();
        (text.Text, text.Size) = ("I", 100);
        for (var i = 0; i < 2; i++)
        {
            item.Transform.LocalScale *= 0.9f;
            Paint();
        }

        using var pixels = window.PeekPixels();
        var clearest = 0;
        foreach (var level in pixels.GetPixelSpan<byte>()) clearest = Math.Max(clearest, level);
        Assert.InRange(clearest, 126, 129);
    }

    [Fact]
    public void What_is_raised_covers_the_neighbours_of_its_parent_and_nothing_else()
    {
        var page = Part(Canvas.Create("Canvas").Transform);
        var control = Part(page);
        Part(control).SceneObject.AddComponent<Raised>();
        Part(page).SceneObject.AddComponent<Shape>();
        Paint();
        Assert.Equal(SKColors.Red, Corner());

        Part(page.Parent!).SceneObject.AddComponent<Shape>();
        Paint();
        Assert.Equal(SKColors.White, Corner());

        static Transform Part(Transform parent)
        {
            var part = (RectTransform)SceneObject.WithRect("Part", parent).Transform;
            part.Stretch();
            return part;
        }

        SKColor Corner()
        {
            using var pixels = window.PeekPixels();
            return pixels.GetPixelColor(20, 20);
        }
    }

    [Fact]
    public void A_moving_sticker_shows_every_change_below_it()
    {
        var sticker = SceneObject.WithRect("Sticker", Canvas.Create("Canvas").Transform).AddComponent<Sticker>();
        var part = SceneObject.WithRect("Part", sticker.Transform).AddComponent<Shape>();
        part.Rect.Pin(Vector2.One / 2, Vector2.Zero, new Vector2(40, 30));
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
            for (var frame = 0; frame < 4; frame++)
            {
                sticker.Transform.Position += Vector3.Right;
                Paint();
                Assert.InRange(LargestDifference(), 0, 3);
            }

            Assert.NotNull(sticker.Picture);
        }
    }

    private sealed class Raised : Graphic
    {
        protected internal override bool IsRaised => true;

        protected internal override void Paint(Painter painter, Vector2 size) => painter.Canvas.Clear(SKColors.Red);
    }
}
