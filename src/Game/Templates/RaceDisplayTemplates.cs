/*
 * Assembles the screen elements of a race in code and wires them into the components that animate
 * and fill them. AddRaceUi builds the display of the whole screen directly below the race manager,
 * while Register offers the display of a single player and the line of the results as templates.
 * Both displays use AddRibbon, and MakeLine serves the results as well as the finish message of a
 * player. Many elements start hidden, empty or outside the screen, so the positions set here are
 * often the start of an animation and not the place where the element is seen.
 */
using Rollendra.Engine.Audio;
using Rollendra.Engine.Ui;
using Rollendra.Game.Data;
using Rollendra.Game.Dialogs;
using Rollendra.Game.Race;
using Rollendra.Game.Shell;
using Rollendra.Game.Ui;

namespace Rollendra.Game.Templates;

/// <summary>What lies over a race: clock, countdown, ribbon, places and results.</summary>
public static class RaceDisplayTemplates
{
    /// <summary>
    /// Keys under which Register stores the templates. AddResults also passes ResultLine on, so
    /// that the results can create their lines by name.
    /// </summary>
    public const string PlayerDisplay = "Race/Player Display";
    public const string ResultLine = "Race/Result Line";

    public static void Register()
    {
        TemplateRegistry.Register(PlayerDisplay, MakePlayerDisplay);
        TemplateRegistry.Register(ResultLine, () => MakeLine(SceneObject.WithRect("Result Line")).SceneObject);
    }

    /// <summary>The display of the whole screen, as a part of the race manager.</summary>
    public static RaceUi AddRaceUi(SceneObject manager)
    {
        // The canvas is built on its own and then attached to the manager, so it shares the
        // manager's lifetime.
        var canvas = Elements.Screen("Race Display", 10);
        canvas.Transform.SetParent(manager.Transform, keepWorld: false);
        var ui = canvas.SceneObject.AddComponent<RaceUi>();
        ui.ribbon = AddRibbon(canvas);
        ui.levelTimer = AddClock(canvas);
        ui.CountDown = AddCountdown(canvas);
        ui.results = AddResults(canvas);
        ui.resultsNavigation = AddNavigation(canvas);
        ui.WinSound = AddSound(canvas, "finish");
        ui.FailSound = AddSound(canvas, "fail");
        ui.CountdownAudio = AddSound(canvas, "countdown");
        return ui;
    }

    /// <summary>
    /// The loop flag also decides whether the sound starts by itself: a loop runs from the start,
    /// and a single sound waits until it is played.
    /// </summary>
    internal static AudioSource AddSound(Component parent, string clip, bool loop = false)
    {
        var source = new SceneObject(clip, parent.Transform).AddComponent<AudioSource>();
        (source.Clip, source.Loop, source.PlayOnAwake) = (Sounds.Find(clip), loop, loop);
        return source;
    }

    /// <summary>
    /// Both horizontal anchors lie on the right edge and both x offsets are 0, so the strip starts
    /// with no width. Its offsets of 132 and 308 make it 176 high, the same band that the text
    /// below occupies.
    /// </summary>
    private static NameRevealAnimation AddRibbon(Component parent)
    {
        var strip = parent.AddShape(Style.Ink1, name: "Ribbon");
        strip.Lip = 12;
        var rect = strip.Rect;
        (rect.AnchorMin, rect.AnchorMax, rect.Pivot) = (Corner.BottomRight, Corner.BottomRight, Corner.Bottom);
        (rect.OffsetMin, rect.OffsetMax) = (new Vector2(0, 132), new Vector2(0, 308));

        // The text stays in the middle of the screen while the strip passes below it.
        var text = parent.AddLabel("", Style.Ribbon, Color.White.WithAlpha(0), TextAlign.Center).At(Corner.Bottom, 0, 132, 2000, 176);
        // The text belongs to the parent and not to the strip, otherwise it would move along. It
        // starts empty and transparent.
        text.VerticalAlign = VerticalAlign.Middle;
        var ribbon = strip.SceneObject.AddComponent<NameRevealAnimation>();
        (ribbon.Background, ribbon.Text) = (rect, text);
        return ribbon;
    }

    private static LevelTimer AddClock(Component parent)
    {
        var place = parent.AddRect("Clock").At(Corner.Top, 0, 75, 264, 112);
        // With the pivot in the middle, scaling the clock leaves its centre in place.
        place.Pivot = Corner.Center;
        var plate = place.AddShape(Style.Ink0, Shape.Lane, "Plate").Fill();
        (plate.Stroke, plate.Lip) = (Style.Stroke * 2, Style.StripLip);

        var clock = place.SceneObject.AddComponent<LevelTimer>();
        clock.circle = plate;
        clock.timer = plate.AddLabel("", Style.Clock, align: TextAlign.Center).Fill();
        (clock.timer.VerticalAlign, clock.timer.EvenDigits) = (VerticalAlign.Middle, true);
        clock.bonusTitle = AddBesideClock(place, "BONUS TIME", Style.ButtonText, 27);
        clock.bonusTime = AddBesideClock(place, "", new TextStyle(Style.Clock.Font, 64, 8), -22);
        clock.tickingSound = AddSound(place, "tick", loop: true);
        // The loop is already running, but silent. Raising the volume makes the ticking audible
        // without starting the source.
        clock.tickingSound.Volume = 0;
        return clock;
    }

    /// <summary>
    /// Places a label to the right of the clock. The anchor is the clock's centre, and half its
    /// width is 264 / 2 = 132, so x = 164 leaves a gap of 32. The group's alpha of 0 hides the
    /// label at first. The style is copied with another edge, which leaves the shared one
    /// unchanged.
    /// </summary>
    private static Label AddBesideClock(Component clock, string text, TextStyle style, float y)
    {
        var label = clock.AddLabel(text, style with { Edge = 8 });
        label.VerticalAlign = VerticalAlign.Middle;
        (label.Rect.AnchorMin, label.Rect.AnchorMax, label.Rect.Pivot) = (Corner.Center, Corner.Center, Corner.Left);
        (label.Rect.AnchoredPosition, label.Rect.SizeDelta) = (new Vector2(164, y), new Vector2(500, 80));
        label.SceneObject.AddComponent<CanvasGroup>().Alpha = 0;
        return label;
    }

    private static CountDown AddCountdown(Component parent)
    {
        var label = parent.AddLabel("", Style.Countdown, align: TextAlign.Center).At(Corner.Center, 0, 256, 1200, 500);
        label.VerticalAlign = VerticalAlign.Middle;
        return label.SceneObject.AddComponent<CountDown>();
    }

    private static RaceResults AddResults(Component parent)
    {
        var page = parent.AddRect("Results").Fill();
        var results = page.SceneObject.AddComponent<RaceResults>();
        results.title = page.AddHeadingBar(Style.Ink1, GoogleIcons.flag, "RESULTS");
        // Relies on the heading bar having the icon as the first child of the title's parent. If
        // that order changes, the wrong label or none is found.
        results.icon = results.title.Transform.Parent!.GetChild(0).GetComponent<Label>()!;
        results.colorStrip = results.title.GetComponentInParent<Shape>()!;

        // Shown it stands on its lower edge; hidden, above the screen.
        var strip = results.colorStrip.Rect;
        strip.Pivot = Corner.Bottom;
        strip.AnchoredPosition = new Vector2(0, -strip.Size.y);
        results.raceText = ResultLine;

        var panel = page.AddPanel(Style.RacePanelOpacity).At(Corner.Center, 0, 0, 1760, 700);
        results.panel = panel.Rect;
        const float margin = 40;
        const float pictureWidth = 788;
        var frame = panel.AddRect("Picture").At(Corner.TopLeft, margin, margin, pictureWidth, 443);
        results.thumbnailGroup = frame.SceneObject.AddComponent<CanvasGroup>();
        frame.AddShape(Style.Ink2, Style.ButtonRadius).Fill();
        results.thumbnail = frame.AddImage().Fill();
        (results.thumbnail.Radius, results.thumbnail.Fit, results.thumbnail.Color) = (Style.ButtonRadius, ImageFit.Cover, Color.Clear);

        AddMedalRow(panel, results, margin, pictureWidth);
        // The column takes what the picture and three margins leave: 1760 - 788 - 3 * 40 = 852. It
        // therefore runs from x = 868 to 1720, with 40 free on either side.
        var lines = panel.AddColumn().At(Corner.TopRight, margin, margin - 4, 1760 - pictureWidth - 3 * margin, 620);
        results.raceTextContainer = lines.Rect;
        return results;
    }

    private static void AddMedalRow(Component panel, RaceResults results, float margin, float width)
    {
        const int count = 5;
        // Spreads five medals over the full width, with four gaps between them. A radius of 50,
        // for example, would give (788 - 500) / 4 = 72.
        var spacing = (width - count * MedalTemplates.Radius * 2) / (count - 1);
        var places = panel.AddRow(spacing).At(Corner.BottomLeft, margin, margin, width, MedalTemplates.Radius * 2);
        for (var i = 0; i < count; i++) places.AddMedal(MedalType.None, MedalTemplates.Radius);

        // This row has the same corner, size and spacing as the row of empty places, so that
        // earned medals cover them one by one. Change both rows together.
        var row = panel.AddRow(spacing).At(Corner.BottomLeft, margin, margin, width, MedalTemplates.Radius * 2);
        results.medals = row.SceneObject.AddComponent<Medals>();
        results.medals.MedalPrefab = MedalTemplates.Medal;
    }

    private static RaceUiResultsNavigation AddNavigation(Component parent)
    {
        var rows = parent.AddRect("Navigation").Fill();
        var navigation = rows.SceneObject.AddComponent<RaceUiResultsNavigation>();
        navigation.leftNavContainer = AddSideRow(rows, Corner.BottomLeft, 44);
        navigation.rightNavContainer = AddSideRow(rows, Corner.BottomRight, 36);
        return navigation;
    }

    /// <summary>A row that waits outside the screen.</summary>
    private static SideButtonAnimation AddSideRow(Component parent, Vector2 corner, float bottom)
    {
        var row = parent.AddRow(40).At(corner, Style.PageMargin, bottom, 0, 0);
        var fit = row.SceneObject.AddComponent<SizeFitter>();
        (fit.Width, fit.Height) = (SizeFit.Preferred, SizeFit.Preferred);
        // The pivot moves the row out by its own width, whatever its buttons add up to. On the
        // left, corner.x = 0 gives a pivot of 2, so the row ends one width left of its anchor
        // point; on the right, 1 gives -1, and it begins one width to the right. Moving the pivot
        // to pivotTarget brings it in. The row has to be wider than the page margin to be fully
        // hidden.
        row.Rect.Pivot = new Vector2(2 - 3 * corner.x, 0);
        var side = row.SceneObject.AddComponent<SideButtonAnimation>();
        side.pivotTarget = corner;
        return side;
    }

    /// <summary>The line that opens from a circle into a lane.</summary>
    private static RaceText MakeLine(SceneObject place)
    {
        var line = place.AddComponent<RaceText>();
        line.canvasGroup = place.AddComponent<CanvasGroup>();
        // The lane is a sibling of the row with the texts, so it can widen without moving them. It
        // is 88 wide and 8 lower than the line: in the finish line, which is 96 high, that makes
        // 88 by 88, a circle.
        line.background = line.AddShape(Style.Ink2, Shape.Lane, "Lane");
        var lane = line.background.Rect;
        (lane.AnchorMin, lane.AnchorMax, lane.Pivot) = (Corner.BottomLeft, Corner.TopLeft, Corner.Left);
        (lane.AnchoredPosition, lane.SizeDelta) = (Vector2.Zero, new Vector2(88, -8));

        // The dot lies in the middle of the lane's round end.
        var row = line.AddRow(6, new Padding(8, 0, 44, 0)).Fill();
        // Padding of 8 plus half of the icon's 72 gives 44, which is also half of the lane's 88.
        line.icon = row.AddIcon("", 44).Sized(72);
        (line.icon.OutlineWidth, line.icon.OutlineColor) = (0.12f, Color.White);
        line.iconTextSpace = row.AddRect("Gap").SceneObject.AddComponent<LayoutElement>();
        line.Icon = GoogleIcons.lens;
        // Takes the remaining width and thereby pushes the second text to the right end.
        line.firstText = row.AddLabel("", Style.ButtonText).Shrinking().Sized(flexibleWidth: 1);
        line.secondText = row.AddLabel("", Style.Number, align: TextAlign.Right);
        line.secondText.EvenDigits = true;
        return line;
    }

    private static SceneObject MakePlayerDisplay()
    {
        var canvas = Elements.Screen("Player Display", 5);
        var display = canvas.SceneObject.AddComponent<RacePlayerUi>();
        display.ribbon = AddRibbon(canvas);
        display.polePosition = AddBadge(canvas);
        // Lies between 166 and 262 above the lower edge, within the ribbon's band, so the two
        // overlap if they are shown together.
        var finish = canvas.AddRect("Finish Line").At(Corner.Bottom, 0, 166, 840, 96);
        display.endRaceAchievement = MakeLine(finish.SceneObject);
        return canvas.SceneObject;
    }

    private static PolePosition AddBadge(Component parent)
    {
        // The lane in which badges rest; their stored places count from its foot, below the screen's edge.
        var lane = parent.AddRect("Places").At(Corner.BottomLeft, 0, -200, 0, 0);
        var place = lane.AddRect("Place").At(Corner.BottomLeft, 0, 0, 216, 152);
        var badge = place.SceneObject.AddComponent<PolePosition>();

        var distance = place.AddShape(Style.Ink0.WithAlpha(Style.PanelOpacity), Shape.Lane, "Distance").At(Corner.BottomLeft, 0, 0, 216, 76);
        // Turning the pivot to the top makes the distance hang below the badge instead of covering
        // its lower half.
        distance.Rect.Pivot = Corner.TopLeft;
        badge.distanceCanvasGroup = distance.SceneObject.AddComponent<CanvasGroup>();
        badge.distance = distance.AddLabel("", new TextStyle(Style.Number.Font, 44), align: TextAlign.Center).Fill();
        badge.distance.VerticalAlign = VerticalAlign.Middle;

        badge.background = place.AddShape(Color.White, Style.ButtonRadius, "Badge").Fill();
        (badge.background.Stroke, badge.background.StrokeColor) = (6, Color.White);
        badge.place = badge.background.AddLabel("", Style.Place, align: TextAlign.Center).Fill();
        badge.place.VerticalAlign = VerticalAlign.Middle;
        // Half of the tag's height of 54 sticks out, so it straddles the upper edge of the badge.
        var tag = place.AddShape(Color.White, Style.FieldRadius, "Name").At(Corner.Top, 0, -27, 96, 54);
        badge.playerName = tag.AddLabel("", Style.SmallButton, Style.OnPaper, TextAlign.Center).Fill();
        badge.playerName.VerticalAlign = VerticalAlign.Middle;
        return badge;
    }
}
