using Rollendra.Engine.Graphics;
using Rollendra.Engine.Tweens;
using Rollendra.Engine.Ui;
using Rollendra.Game.Data;
using Rollendra.Game.Ui;
using SkiaSharp;

namespace Rollendra.Tools.Galleries;

/// <summary>Shows everything that screens are made of.</summary>
public static class InterfaceGallery
{
    private const float ColumnWidth = 586;

    public static void Build() => Build(Elements.Screen("Gallery"));

    public static void Build(Component page)
    {
        var columns = Page(page, GoogleIcons.palette, "INTERFACE");
        AddButtons(columns[0]);
        AddFields(columns[0]);
        AddTexts(columns[1]);
        AddMotion(columns[1]);
        AddPictures(columns[2]);
        AddMedals(columns[2]);
        AddLivePicture(columns[2]);
        AddLists(columns[3]);
        AddLines(columns[3]);
        AddDragAndDrop(columns[3]);
    }

    /// <summary>A ground with a heading and four columns for sections.</summary>
    internal static ColumnLayout[] Page(Component page, string icon, string title)
    {
        page.AddShape(Style.Ink1).Fill();
        page.AddHeadingBar(Color.Rgb(0x1F66DB), icon, title);
        return
        [
            .. Enumerable.Range(0, 4)
                .Select(i => page.AddColumn(24).At(Corner.TopLeft, Style.PageMargin + i * (ColumnWidth + 27), 220, ColumnWidth, 1190)),
        ];
    }

    internal static ColumnLayout Section(Component column, string title)
    {
        var section = column.AddPanel().SceneObject.AddComponent<ColumnLayout>();
        (section.Spacing, section.Padding, section.ExpandWidth) = (20, new Padding(32, 24, 32, 32), true);
        section.AddLabel(title, Style.Caption, Style.Text2);
        return section;
    }

    private static void AddButtons(Component column)
    {
        var section = Section(column, "BUTTONS");
        UiNavElement.For(section.AddButton(GoogleIcons.play_arrow, "PLAY", Style.LargeButton).Sized(height: 112)).PreSelected = true;
        section.AddButton(GoogleIcons.play_arrow, "RESUME", look: ButtonLook.Confirm).Sized(height: 88);
        var row = section.AddRow(16);
        row.AddButton(GoogleIcons.build, "BUILD", Style.SmallButton).Sized(height: 80, flexibleWidth: 1);
        row.AddButton(GoogleIcons.delete, "CLEAR", Style.SmallButton, ButtonLook.Danger).Sized(height: 80, flexibleWidth: 1);
        section.AddButton(GoogleIcons.lock_icon, "LOCKED").Sized(height: 80).Interactable = false;

        var round = section.AddRow(32);
        round.ChildAlign = Corner.Center;
        round.AddRoundButton(GoogleIcons.clear, 52, ButtonLook.Neutral).Sized(104, 104);
        round.AddRoundButton(GoogleIcons.check, 52, ButtonLook.Confirm).Sized(104, 104);
        round.AddRoundButton(GoogleIcons.delete, 52, ButtonLook.Delete).Sized(104, 104);
        var toggle = round.AddToggleButton(GoogleIcons.play_arrow, GoogleIcons.pause).Sized(104, 104);
        toggle.Face!.Radius = Shape.Lane;
    }

    private static void AddFields(Component column)
    {
        var section = Section(column, "TEXT FIELDS");
        section.AddField("YOUR NAME").Sized(height: 72).Text = "Ring gate";
        section.AddField("SEARCH").Sized(height: 72);
        var notes = section.AddField("", Style.Body).Sized(height: 72);
        (notes.ReadOnly, notes.Text) = (true, "Read only: a long line that slides to the side under the caret");
    }

    private static void AddTexts(Component column)
    {
        var section = Section(column, "TEXT");
        section.AddLabel("67.3", Style.Clock).Sized(height: 84);
        section.AddLabel("BLUE C", Style.PictureName).Sized(height: 120);
        section.AddLabel("PERSONAL BEST", Style.Number).Sized(height: 60);
        section.AddLabel("<size=150%>2</size>nd  <color=#FFED00FF>yel<color=#FF5252>low</color></color>  \u2190 \u2191 \u2192 \u2193", Style.Title);
        var even = section.AddLabel("ARE YOU SURE YOU WANT TO DELETE THIS LEVEL?", Style.DialogBody, Style.Text2, TextAlign.Center);
        (even.Wrap, even.EvenLines) = (true, true);
        section.AddLabel("A caption that has too little room for all its words", Style.Row).Shrinking().Sized(height: 40);
        var shadow = section.AddLabel("SHADOW", Style.Title, align: TextAlign.Right);
        (shadow.Shadow, shadow.ShadowOffset, shadow.ShadowColor) = (true, new Vector2(0.08f, -0.08f), Style.Confirm);
    }

    private static void AddMotion(Component column)
    {
        var section = Section(column, "MOTION");
        var stage = section.AddRect("Stage").Sized(height: 230);
        var count = stage.AddLabel("3", Style.Countdown, align: TextAlign.Center).Fill();
        var left = 3;
        Tween.To(() => 400, size => count.Size = size, 0, 1).Loops(-1).For(count)
            .OnStep(() => count.Text = (left = left == 0 ? 3 : left - 1) == 0 ? "GO" : left.ToString());

        var group = section.AddRect("Fading").Sized(height: 88).SceneObject.AddComponent<CanvasGroup>();
        var number = group.AddStatLine("RACE TIME", "0.00").Transform.Parent!.Parent!.Fill();
        var shown = number.GetComponentsInChildren<Label>()[1];
        Tween.To(() => 0, time => shown.Text = time.ToString("F2"), 60, 60).Eased(Ease.Linear).Loops(-1).For(shown);
        group.DoFade(0.2f, 2).Loops(-1, TweenLoop.Yoyo).For(group);
    }

    private static void AddPictures(Component column)
    {
        var section = Section(column, "PICTURES");
        var picture = PaintedTexture.Make(640, 400, PaintTrack);
        var wide = section.AddImage().Sized(height: 270);
        (wide.Texture, wide.Fit, wide.Radius) = (picture, ImageFit.Cover, 24);
        wide.AddLabel("BLUE A", Style.PictureName).At(Corner.BottomLeft, 28, 20, 500, 110);

        var row = section.AddRow(16);
        foreach (var (grey, light, fit) in new[] { (1f, 1f, ImageFit.Cover), (0f, 1.3f, ImageFit.Cover), (0f, 1f, ImageFit.Inside) })
        {
            var small = row.AddImage().Sized(height: 130, flexibleWidth: 1);
            (small.Texture, small.Greyscale, small.Brightness, small.Fit, small.Radius) = (picture, grey, light, fit, 16);
        }

        var shapes = section.AddRow(16);
        var fade = shapes.AddShape(Style.Confirm, 24).Sized(height: 110, flexibleWidth: 1);
        (fade.GradientTo, fade.GradientAngle) = (Style.Delete, 0);
        var edge = shapes.AddShape(Color.Clear, 24).Sized(height: 110, flexibleWidth: 1);
        (edge.Stroke, edge.StrokeColor) = (8, Style.Focus);
        var masked = shapes.AddShape(Style.Ink2, Shape.Lane).Sized(110, 110);
        masked.SceneObject.AddComponent<Mask>().Radius = Shape.Lane;
        masked.AddShape(Style.Players[0]).At(Corner.BottomLeft, 0, 0, 110, 55);
        var sliced = shapes.AddImage().Sized(height: 110, flexibleWidth: 1);
        sliced.Sprite = new Sprite(PaintedTexture.Make(64, 64, PaintFrame), new Rect(0, 0, 64, 64), new Vector4(24, 24, 24, 24));
    }

    private static void AddMedals(Component column)
    {
        var section = Section(column, "MEDALS");
        var row = section.AddRow(12);
        row.ChildAlign = Corner.Center;
        foreach (var medal in Enum.GetValues<MedalType>().Skip(1)) row.AddMedal(medal, 46);
    }

    private static void AddLists(Component column)
    {
        var section = Section(column, "LISTS");
        section.AddStatLine("BONUS TIME", "11.73");
        var list = section.AddRow(12).Sized(height: 264);
        var (view, content) = list.AddScrollList();
        view.Sized(height: 264, flexibleWidth: 1);
        list.AddScrollBar(view).Sized(12, 264);
        for (var i = 1; i <= 12; i++) content.AddButton(GoogleIcons.flag, $"LEVEL {i}", Style.SmallButton, ButtonLook.Dark, 20).Sized(height: 72);
    }

    private static void AddLines(Component column)
    {
        var section = Section(column, "LINES");
        var area = section.AddShape(Style.Ink2, Style.FieldRadius).Sized(height: 190);
        var line = area.AddRect("Curve").SceneObject.AddComponent<Polyline>();
        line.Thickness = 6;
        var points = new Vector2[64];
        for (var i = 0; i < points.Length; i++) points[i] = new Vector2(i * 8 - 252, Ease.InOutCubic.Evaluate(i / 63f) * 130 - 65);
        line.SetPoints(points);
        foreach (var end in new[] { points[0], points[^1] })
            area.AddShape(Style.Focus, Shape.Lane).At(Corner.Center, end.x, end.y, 24, 24);
    }

    /// <summary>A camera draws into the texture that the interface shows, on a layer that no other one sees.</summary>
    private static void AddLivePicture(Component column)
    {
        var row = Section(column, "LIVE PICTURE").AddRow(24);
        var picture = row.AddImage().Sized(176, 176);
        (picture.Texture, picture.Radius) = (new RenderTexture(256, 256), Shape.Lane);
        row.AddLabel("A CAMERA DRAWS\nTHIS BLOCK", Style.Body, Style.Text2);

        Light.MakeSun().CullingMask = 1u << Layers.SkinRender;
        var block = new SceneObject("Block") { Layer = Layers.SkinRender };
        block.AddComponent<MeshFilter>().SharedMesh = MeshShapes.Cube;
        block.AddComponent<MeshRenderer>().SharedMaterials = [new Material { Color = Color.White }, new Material { Color = Style.Players[0] }];
        Tween.To(() => 0, angle => block.Transform.LocalEulerAngles = new Vector3(-30, angle, 0), 360, 6).Eased(Ease.Linear).Loops(-1).For(block);

        var camera = new SceneObject("Camera").AddComponent<Camera>();
        (camera.TargetTexture, camera.BackgroundColor, camera.FieldOfView) = ((RenderTexture)picture.Texture, Style.Ink2, 30);
        camera.CullingMask = 1u << Layers.SkinRender;
        camera.Transform.Position = new Vector3(0, 0, -4);
    }

    /// <summary>Discs change places when one is dropped on another.</summary>
    private static void AddDragAndDrop(Component column)
    {
        var grid = Section(column, "DRAG AND DROP").AddRect("Grid").SceneObject.AddComponent<GridLayout>();
        (grid.CellSize, grid.Spacing, grid.Columns) = (new Vector2(93, 93), new Vector2(14, 14), 5);
        for (var i = 0; i < 10; i++)
        {
            var cell = grid.AddShape(Style.Ink2, Style.FieldRadius);
            var disc = cell.AddShape(Style.Players[i % 4], Shape.Lane).At(Corner.Center, 0, 0, 64, 64);
            (disc.Stroke, disc.StrokeColor, disc.RaycastTarget) = (6, Color.White, false);
            disc.SceneObject.Active = i % 3 != 2;
            LetDrag(cell, disc);
        }
    }

    private static void LetDrag(Shape cell, Shape disc)
    {
        var canvas = disc.SceneObject.AddComponent<Canvas>();
        var trigger = cell.SceneObject.AddComponent<EventTrigger>();
        trigger.BeginDrag(_ => canvas.SortingOrder = 1);
        trigger.Drag(data => disc.Transform.Position += (Vector3)((PointerEvent)data).Delta);
        trigger.EndDrag(_ => (disc.Rect.AnchoredPosition, canvas.SortingOrder) = (Vector2.Zero, 0));
        trigger.Drop(data =>
        {
            var other = ((PointerEvent)data).Dragged!.Transform.GetChild(0).GetComponent<Shape>()!;
            (disc.Color, other.Color) = (other.Color, disc.Color);
            (disc.SceneObject.Active, other.SceneObject.Active) = (other.SceneObject.Active, disc.SceneObject.Active);
        });
    }

    private static void PaintTrack(SKCanvas canvas)
    {
        using var paint = new SKPaint { IsAntialias = true, Color = new SKColor(0xFF9BD0F2) };
        canvas.DrawPaint(paint);
        canvas.Translate(320, 60);
        canvas.Skew(-0.9f, 0);
        canvas.Scale(1, 0.6f);
        for (var x = -4; x < 8; x++)
        {
            for (var y = 0; y < 6; y++)
            {
                paint.Color = new SKColor((x + y) % 2 == 0 ? 0xFFE4F1FB : 0xFFC5DFF5);
                canvas.DrawRect(x * 60, y * 80, 60, 80, paint);
            }
        }

        canvas.ResetMatrix();
        canvas.Scale(1, -1);
        canvas.Translate(0, -400);
        paint.Color = new SKColor(0x40102040);
        canvas.DrawOval(355, 262, 46, 14, paint);
        paint.Color = new SKColor(0xFFE03030);
        canvas.DrawCircle(340, 220, 44, paint);
        paint.Color = new SKColor(0xB0FFFFFF);
        canvas.DrawCircle(326, 202, 10, paint);
    }

    private static void PaintFrame(SKCanvas canvas)
    {
        using var paint = new SKPaint { IsAntialias = true, Color = SKColors.White, Style = SKPaintStyle.Stroke, StrokeWidth = 6 };
        canvas.DrawRoundRect(6, 6, 52, 52, 18, 18, paint);
        paint.Style = SKPaintStyle.Fill;
        canvas.DrawCircle(32, 32, 6, paint);
    }
}
