using Rollendra.Engine.Graphics;
using Rollendra.Game.Objects;

namespace Rollendra.Game.Templates;

/// <summary>Templates of the themes that some skins give to a level, such as a stormy night.</summary>
internal static class ThemeTemplates
{
    public const string StormNight = "Themes/StormNight";

    private const string Lamp = "Themes/Lamp";
    private const string Moon = "Themes/Moon";

    public static void Register()
    {
        TemplateRegistry.Register(StormNight, MakeStormNight);
        TemplateRegistry.Register(Lamp, MakeLamp);
        TemplateRegistry.Register(Moon, MakeMoon);
    }

    private static SceneObject MakeStormNight()
    {
        var root = new SceneObject("StormNight");
        var storm = root.AddComponent<StormNight>();
        storm.lightPrefab = Lamp;
        storm.moonPrefab = Moon;
        storm.reflectedColor = Color.Rgb(0x2A3658);
        storm.spookySound = Sounds.Find("storm-night");
        storm.thunder = Sounds.Find("thunder");
        storm.lightningColor = Color.Rgb(0x6E7690);
        return root;
    }

    /// <summary>A spotlight that shines down on the track around a ball.</summary>
    private static SceneObject MakeLamp()
    {
        var lamp = new SceneObject("Lamp").AddComponent<Light>();
        lamp.Type = Engine.Graphics.LightType.Spot;
        lamp.Color = Color.Rgb(0xFFDDA6);
        lamp.Intensity = 1.4f;
        lamp.Range = 14;
        lamp.SpotAngle = 72;
        lamp.Transform.Rotation = Quaternion.Euler(90, 0, 0);
        return lamp.SceneObject;
    }

    private static SceneObject MakeMoon()
    {
        // The baked shadows are enough: sharper ones would hardly show in light this dim.
        var moon = Light.MakeSun();
        moon.SceneObject.Name = "Moon";
        moon.Shadows = LightShadows.None;
        moon.Color = Color.Rgb(0xA8BEFF);
        moon.Intensity = 0.09f;
        return moon.SceneObject;
    }
}
