/*
 * Lays out sample widgets on one canvas: a background, a button with a label, and a large outlined
 * digit. Nothing here reacts to input; the scene only shows how shapes, fonts and text markup are
 * drawn.
 */
using Rollendra.Engine.Ui;

namespace Rollendra.Game.Scenes;

/// <summary>Shows everything that screens are made of.</summary>
public static class InterfaceGallery
{
    public static void Build()
    {
        var canvas = Canvas.Create("Gallery");
        canvas.ScaleFactor = 0.5f;
        var back = SceneObject.WithRect("Back", canvas.Transform).AddComponent<Shape>();
        back.Color = Color.Rgb(0x171F47);
        back.Rect.Stretch();
        var button = SceneObject.WithRect("Button", canvas.Transform).AddComponent<Shape>();
        button.Rect.Pin(new Vector2(0, 1), new Vector2(96, -96), new Vector2(616, 112));
        button.Radius = 28; button.Lip = 8; button.LipColor = Color.Rgb(0xAEB9DA);
        // The label is a child of the button, so Stretch refers to the button's area and not to
        // the canvas.
        var text = SceneObject.WithRect("Text", button.Transform).AddComponent<Label>();
        text.Rect.Stretch();
        // Mixes an icon from Unicode's private use area, which depends on the font, with an arrow
        // and nested color and size tags.
        text.Text = "\uE037 CONTINUE \u2190 <color=#FF0000FF>r<size=200%>ed</size></color>"; text.Size = 46; text.Color = Color.Rgb(0x141A3A); text.Align = TextAlign.Center;
        text.Font = Font.Load("Rubik_700Bold.ttf");
        var big = SceneObject.WithRect("Big", canvas.Transform).AddComponent<Label>();
        big.Text = "3"; big.Size = 400; big.Font = Font.Load("Rubik_800ExtraBold_Italic.ttf"); big.OutlineWidth = 22; big.OutlineColor = Color.Rgb(0x0D1230); big.Align = TextAlign.Center;
    }
}
