/*
 * Fills a page with samples of buttons, fields, texts, pictures, lists, lines and dragging, sorted
 * into four columns. Build without arguments makes an area of its own, while the other Build fills
 * a page that the caller owns, as Gallery does. Page draws the background and the columns, Section
 * adds a titled panel to one of them, and DeviceGallery uses both for its own page. Nothing here
 * runs every frame: after the build, tweens and event handlers do the moving, and they keep what
 * they need in captured variables.
 */
using Rollendra.Engine.Graphics;
using Rollendra.Engine.Tweens;
using Rollendra.Engine.Ui;
using Rollendra.Game.Data;
using Rollendra.Game.Race;
using Rollendra.Game.Shell;
using Rollendra.Game.Ui;
using SkiaSharp;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Tools.Galleries;

/// <summary>Shows everything that screens are made of.</summary>
public static class InterfaceGallery
{
    /// <summary>
    /// Four columns with gaps of 27 take 4 * 586 + 3 * 27 = 2425 units, to which the page margin is
    /// added.
    /// </summary>
    private const float ColumnWidth = 586;

    public static void Build() => Build(Area().Named("Gallery").OnLayer(UiLayer.Race));

    public static void Build(Component page)
    {
        var columns = Page(page, GoogleIcons.palette, "INTERFACE");
        // Within a column the order of these calls is the order of the sections.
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

    /// <summary>A background with a heading and four columns for sections.</summary>
    internal static ColumnLayout[] Page(Component page, string icon, string title)
    {
        page.Add(Box(Style.Ink1)).Fill();
        page.Add(HeadingStrip.Create(icon, title)).Color = Color.Rgb(0x1F66DB);
        // A column begins every 586 + 27 = 613 units, counted from the page margin. The 220 at the
        // top leaves room for the heading.
        return
        [
            .. Enumerable.Range(0, 4)
                .Select(i => page.Add(Column(24)).At(Corner.TopLeft, Space.Page + i * (ColumnWidth + 27), 220, ColumnWidth, 1190)),
        ];
    }

    /// <summary>
    /// The caption goes into the panel first, so whatever the caller adds to the returned layout
    /// follows it.
    /// </summary>
    internal static ColumnLayout Section(Component column, string title) => column.Add(Panel(Caption(title)));

    private static void AddButtons(Component column)
    {
        var section = Section(column, "BUTTONS");
        var play = section.Add(PushButton(GoogleIcons.play_arrow, "PLAY", style: Style.LargeButton)).Sized(height: 112);
        UiNavElement.For(play).PreSelected = true;
        section.Add(PushButton(GoogleIcons.play_arrow, "RESUME", look: ButtonLook.Confirm)).Sized(height: 88);
        var row = section.Add(Row(16));
        row.Add(PushButton(GoogleIcons.build, "BUILD", style: Style.SmallButton)).Sized(height: 80, flexibleWidth: 1);
        row.Add(PushButton(GoogleIcons.delete, "CLEAR", ButtonLook.Danger, Style.SmallButton)).Sized(height: 80, flexibleWidth: 1);
        section.Add(PushButton(GoogleIcons.lock_icon, "LOCKED")).Sized(height: 80).Interactable = false;

        var round = section.Add(Row(32));
        round.ChildAlign = Corner.Center;
        round.Add(RoundButton(GoogleIcons.clear, 52, ButtonLook.Neutral)).Sized(104, 104);
        round.Add(RoundButton(GoogleIcons.check, 52, ButtonLook.Confirm)).Sized(104, 104);
        round.Add(RoundButton(GoogleIcons.delete, 52, ButtonLook.Delete)).Sized(104, 104);
        var toggle = round.Add(Toggle(GoogleIcons.play_arrow, GoogleIcons.pause)).Sized(104, 104);
        toggle.Face!.Radius = Shape.Pill;
    }

    private static void AddFields(Component column)
    {
        var section = Section(column, "TEXT FIELDS");
        section.Add(View<InputBox>()).Value = "Ring gate";
        section.Add(View<InputBox>()).AsFloat().Value = 12;
        var notes = section.Add(View<InputBox>());
        notes.ReadOnly = true;
        notes.Value = "Read only: a long line that slides to the side under the caret";
    }

    private static void AddTexts(Component column)
    {
        var section = Section(column, "TEXT");
        section.Add(Text("67.3", Style.Clock)).Sized(height: 84);
        section.Add(Text("BLUE C", Style.PictureName)).Sized(height: 120);
        section.Add(Text("PERSONAL BEST", Style.Number)).Sized(height: 60);
        // One string tries several kinds of markup: a relative size, a colour with alpha digits, a
        // second colour nested in the first without them, and arrows that the font has to supply.
        section.Add(Text("<size=150%>2</size>nd  <color=#FFED00FF>yel<color=#FF5252>low</color></color>  \u2190 \u2191 \u2192 \u2193",
            Style.Title));
        var even = section.Add(Text("ARE YOU SURE YOU WANT TO DELETE THIS LEVEL?", Style.DialogBody, Style.Text2, TextAlign.Center));
        even.Wrap = true;
        even.EvenLines = true;
        section.Add(Text("A caption that has too little room for all its words", Style.Row)).Shrinking().Sized(height: 40);
        var shadow = section.Add(Text("SHADOW", Style.Title, align: TextAlign.Right));
        shadow.Shadow = true;
        shadow.ShadowOffset = new Vector2(0.08f, -0.08f);
        shadow.ShadowColor = Style.Confirm;
    }

    private static void AddMotion(Component column)
    {
        var section = Section(column, "MOTION");
        var stage = section.Add(Area()).Sized(height: 230);
        var count = stage.Add(Text("3", Style.Countdown, align: TextAlign.Center)).Fill();
        // Captured by the step handler below, which keeps the count from one loop to the next.
        var left = 3;
        // The size shrinks from 400 to 0 over and over, and each finished loop changes the text.
        // The assignment inside the condition first moves the count on: 3 becomes 2, then 1, then
        // 0, which reads GO, and 0 goes back to 3.
        Tween.To(() => 400, size => count.Size = size, 0, 1).Loops(-1).OwnedBy(count)
            .OnStep(() => count.Text = (left = left == 0 ? 3 : left - 1) == 0 ? "GO" : left.ToString());

        var line = section.Add(View<RaceText>());
        line.FirstText = "RACE TIME";
        line.Show(animate: false);
        // Runs from 0 to 60 in a time of 60. With linear easing the shown number keeps pace with
        // the real time, while any other curve would make the clock hurry and lag.
        Tween.To(() => 0, time => line.SecondText = time.ToString("F2"), 60, 60).Eased(Ease.Linear).Loops(-1).OwnedBy(line);
        // The group covers the whole line, so its label and its time fade together.
        var group = line.AddCanvasGroup();
        group.DoFade(0.2f, 2).Loops(-1, TweenLoop.Yoyo).OwnedBy(group);
    }

    private static void AddPictures(Component column)
    {
        var section = Section(column, "PICTURES");
        // One painted texture serves the wide picture and the three small ones. What differs
        // between them is set on each widget and not in the pixels.
        var picture = PaintedTexture.Make(640, 400, PaintTrack);
        var wide = section.Add(Picture()).Sized(height: 270);
        wide.Texture = picture;
        wide.Fit = ImageFit.Cover;
        wide.Radius = 24;
        wide.Add(Text("BLUE A", Style.PictureName)).At(Corner.BottomLeft, 28, 20, 500, 110);

        var row = section.Add(Row(16));
        // The values are greyscale, brightness and fit. Each picture departs from the plain case
        // of 0, 1 and Cover in just one of them, so its effect can be seen alone.
        foreach (var (grey, light, fit) in new[] { (1f, 1f, ImageFit.Cover), (0f, 1.3f, ImageFit.Cover), (0f, 1f, ImageFit.Inside) })
        {
            var small = row.Add(Picture()).Sized(height: 130, flexibleWidth: 1);
            small.Texture = picture;
            small.Greyscale = grey;
            small.Brightness = light;
            small.Fit = fit;
            small.Radius = 16;
        }

        var shapes = section.Add(Row(16));
        var fade = shapes.Add(Box(Style.Confirm, 24)).Sized(height: 110, flexibleWidth: 1);
        fade.GradientTo = Style.AlertRed;
        fade.GradientAngle = 0;
        var edge = shapes.Add(Box(Color.Clear, 24)).Sized(height: 110, flexibleWidth: 1);
        edge.Stroke = 8;
        edge.StrokeColor = Style.Focus;
        var masked = shapes.Add(Box(Style.Ink2, Shape.Pill)).Sized(110, 110);
        // Cuts the child to the round outline. The child is a rectangle across the lower half, 110
        // by 55, and would otherwise stick out at its corners.
        masked.SceneObject.AddComponent<Mask>().Radius = Shape.Pill;
        masked.Add(Box(Style.Players[0])).At(Corner.BottomLeft, 0, 0, 110, 55);
        var sliced = shapes.Add(Picture()).Sized(height: 110, flexibleWidth: 1);
        // The borders of 24 keep the corners of the frame from stretching: PaintFrame starts its
        // outline at 6 with a radius of 18, so the curve ends at 24. The 16 pixels left in the
        // middle stretch, and the dot with them.
        sliced.Sprite = new Sprite(PaintedTexture.Make(64, 64, PaintFrame), new Rect(0, 0, 64, 64), new Vector4(24, 24, 24, 24));
    }

    private static void AddMedals(Component column)
    {
        var medals = Section(column, "MEDALS").Add(View<Medals>());
        medals.Radius = 46;
        medals.Show(MedalType.Special, MedalType.Special);
    }

    private static void AddLists(Component column)
    {
        var section = Section(column, "LISTS");
        section.Add(ListView.Choice()).EnumBind<QualityLevel>();
        var list = View<ListView>();
        section.Add(Scroll(list)).Sized(height: 264);
        list.As<string>().List.Value = Enumerable.Range(1, 12).Select(number => $"Level {number}");
    }

    private static void AddLines(Component column)
    {
        var section = Section(column, "LINES");
        var area = section.Add(Box(Style.Ink2, Style.FieldRadius)).Sized(height: 190);
        var line = area.Add(Area()).SceneObject.AddComponent<Polyline>();
        line.Thickness = 6;
        var points = new Vector2[64];
        // Dividing by 63, the last index, takes the curve from exactly 0 to exactly 1, and the f
        // keeps it from being a division of whole numbers. The line runs from (-252, -65) to (252,
        // 65), centred in its area.
        for (var i = 0; i < points.Length; i++) points[i] = new Vector2(i * 8 - 252, Ease.InOutCubic.Evaluate(i / 63f) * 130 - 65);
        line.SetPoints(points);
        // Discs mark both ends. They are placed from the centre of the area, as the points are.
        foreach (var end in new[] { points[0], points[^1] })
            area.Add(Box(Style.Focus, Shape.Pill)).At(Corner.Center, end.x, end.y, 24, 24);
    }

    /// <summary>A camera draws into the texture that the interface shows, on a layer that no other camera sees.</summary>
    private static void AddLivePicture(Component column)
    {
        var row = Section(column, "LIVE PICTURE").Add(Row(24));
        var picture = row.Add(Picture()).Sized(176, 176);
        picture.Texture = new RenderTexture(256, 256);
        picture.Radius = Shape.Pill;
        row.Add(Text("A CAMERA DRAWS\nTHIS BLOCK", Style.Body, Style.Text2));

        // The mask is a single bit for the layer of the block. Light, block and camera share that
        // layer, so this sun lights nothing in the world.
        Light.MakeSun().CullingMask = 1u << Layers.SkinRender;
        var block = new SceneObject("Block") { Layer = Layers.SkinRender };
        block.AddComponent<MeshFilter>().SharedMesh = MeshShapes.Cube;
        block.AddComponent<MeshRenderer>().SharedMaterials =
            [new Material { Color = Color.White }, new Material { Color = Style.Players[0] }];
        // A full turn at an even speed ends where it began, so no jump shows when the loop starts
        // again.
        Tween.To(() => 0, angle => block.Transform.LocalEulerAngles = new Vector3(-30, angle, 0), 360, 6).Eased(Ease.Linear).Loops(-1)
            .OwnedBy(block);

        var camera = new SceneObject("Camera").AddComponent<Camera>();
        camera.TargetTexture = (RenderTexture)picture.Texture;
        camera.BackgroundColor = Style.Ink2;
        camera.FieldOfView = 30;
        camera.CullingMask = 1u << Layers.SkinRender;
        // The texture is square, so an angle of 30 degrees at a distance of 4 covers about 2.1
        // units each way, which holds the turning block.
        camera.Transform.Position = new Vector3(0, 0, -4);
    }

    /// <summary>Discs change places when one is dropped on another.</summary>
    private static void AddDragAndDrop(Component column)
    {
        var grid = Section(column, "DRAG AND DROP").Add(Area()).SceneObject.AddComponent<GridLayout>();
        grid.CellSize = new Vector2(93, 93);
        grid.Spacing = new Vector2(14, 14);
        // Five cells with four gaps take 5 * 93 + 4 * 14 = 521 units, which fits the column. Ten
        // cells make two rows.
        grid.Columns = 5;
        for (var i = 0; i < 10; i++)
        {
            var cell = grid.Add(Box(Style.Ink2, Style.FieldRadius));
            var disc = cell.Add(Box(Style.Players[i % 4], Shape.Pill)).At(Corner.Center, 0, 0, 64, 64);
            disc.Stroke = 6;
            disc.StrokeColor = Color.White;
            // Lets the pointer through to the cell, which carries the event handlers. Otherwise
            // the disc would catch the drag and the drop itself.
            disc.RaycastTarget = false;
            // Cells 2, 5 and 8 look empty but still have a disc, hidden, so that a drop always
            // finds two discs to exchange.
            disc.SceneObject.Active = i % 3 != 2;
            LetDrag(cell, disc);
        }
    }

    /// <summary>
    /// Connects a cell with its disc, which must be the cell's first child, because Drop looks for
    /// it there. The discs never change their cells: a drop exchanges colour and visibility, and
    /// the dragged disc returns to its own middle.
    /// </summary>
    private static void LetDrag(Shape cell, Shape disc)
    {
        // A canvas of its own gives the disc a sorting order, raised to 1 during a drag so that it
        // passes over the other cells.
        var canvas = disc.SceneObject.AddComponent<Canvas>();
        var trigger = cell.SceneObject.AddComponent<EventTrigger>();
        trigger.BeginDrag(_ => canvas.SortingOrder = 1);
        trigger.Drag(data => disc.Transform.Position += (Vector3)((PointerEvent)data).Delta);
        // Runs whether or not the disc landed on a cell, so a drag that ends nowhere just puts it
        // back.
        trigger.EndDrag(_ => (disc.Rect.AnchoredPosition, canvas.SortingOrder) = (Vector2.Zero, 0));
        // Called on the cell that receives the drop, while Dragged is the cell where the drag
        // began. Both right-hand sides are read before anything is assigned, so no temporary is
        // needed. Dropped on its own cell, a disc trades with itself and nothing changes.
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
        // Skia applies the last of these calls to a point first: flatten, then slant, then move.
        // The point (0, 80) becomes (0, 48), then (-43.2, 48), and ends at (276.8, 108).
        canvas.Translate(320, 60);
        canvas.Skew(-0.9f, 0);
        canvas.Scale(1, 0.6f);
        for (var x = -4; x < 8; x++)
        {
            for (var y = 0; y < 6; y++)
            {
                // Works for the negative columns too: an odd sum there leaves -1, which is not 0
                // either.
                paint.Color = new SKColor((x + y) % 2 == 0 ? 0xFFE4F1FB : 0xFFC5DFF5);
                canvas.DrawRect(x * 60, y * 80, 60, 80, paint);
            }
        }

        // Drops the slant together with any transform that the canvas came with, then turns the
        // picture upside down: y becomes 400 - y, so the ball drawn at 220 lands at 180. The 400
        // must match the height passed to PaintedTexture.Make.
        canvas.ResetMatrix();
        canvas.Scale(1, -1);
        canvas.Translate(0, -400);
        // From here on the order matters, as each shape covers the one before: the see-through
        // shadow, the ball over it, then the highlight on the ball.
        paint.Color = new SKColor(0x40102040);
        canvas.DrawOval(355, 262, 46, 14, paint);
        paint.Color = new SKColor(0xFFE03030);
        canvas.DrawCircle(340, 220, 44, paint);
        paint.Color = new SKColor(0xB0FFFFFF);
        canvas.DrawCircle(326, 202, 10, paint);
    }

    private static void PaintFrame(SKCanvas canvas)
    {
        // Half of the stroke lies outside the rectangle, so the outline reaches from 3 to 61 and
        // stays inside the 64 pixels. The inset and the radius belong with the borders of the
        // sprite in AddPictures.
        using var paint = new SKPaint { IsAntialias = true, Color = SKColors.White, Style = SKPaintStyle.Stroke, StrokeWidth = 6 };
        canvas.DrawRoundRect(6, 6, 52, 52, 18, 18, paint);
        paint.Style = SKPaintStyle.Fill;
        canvas.DrawCircle(32, 32, 6, paint);
    }
}
