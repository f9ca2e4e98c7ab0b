/*
 * Sets up a sun, a chequered floor, a camera and a grid of balls. Build first shows the default
 * skin once for each default player, then each other skin template in the registry. Both loops
 * pass Add a running place number, from which it derives the ball's spot.
 */
using Rollendra.Engine.Graphics;
using Rollendra.Engine.Physics;
using Rollendra.Game.Data;
using Rollendra.Game.Objects;
using static Rollendra.Game.Scenes.SceneParts;

namespace Rollendra.Game.Scenes;

/// <summary>All skins side by side, each on a ball of its own.</summary>
public static class SkinGallery
{
    private const int Columns = 6;
    private const float Gap = 1.7f;

    public static void Build()
    {
        var colors = Palette.Blue;
        Atmosphere.UseBackground(colors.Background);
        Light.MakeSun();
        // Both x and z are even, so their sum halves exactly. For negative sums, & 1 still gives 0
        // or 1, where % 2 could give -1.
        for (var x = -8; x < 8; x += 2)
            for (var z = -4; z < 8; z += 2)
                Box(new(x, -0.5f, z), new(x + 2, 0, z + 2), ((x + z) / 2 & 1) == 0 ? colors.Floor : colors.FloorAlt);
        var ground = new SceneObject("Ground").AddComponent<BoxCollider>();
        (ground.Center, ground.Size) = (new Vector3(0, -0.5f, 2), new Vector3(16, 1, 12));
        Camera(new Vector3(0, 5.2f, -6.2f), new Vector3(0, 0.2f, 1.2f), 42).BackgroundColor = colors.Background;

        var place = 0;
        foreach (var player in Player.Defaults) Add("default", player, place++);
        foreach (var path in TemplateRegistry.In("Entities/Actor/Skins"))
        {
            var id = path[(path.LastIndexOf('/') + 1)..];
            // The loop above has already shown the default skin.
            if (id != "default") Add(id, Player.Defaults[place % 4], place++);
        }

        StillWorld.Gather();
    }

    private static void Add(string id, Player owner, int place)
    {
        var ball = TemplateRegistry.Create("Entities/Actor/Ball");
        // The integer division finds the row before Gap is applied: place 7 is column 1 in row 1,
        // so x is -2.55 and z is 1.3.
        ball.Transform.Position = new Vector3((place % Columns - (Columns - 1) / 2f) * Gap, 0.41f, 3 - place / Columns * Gap);
        var entity = ball.GetComponent<GameEntity>()!;
        entity.Owner = owner;
        entity.Skin = TemplateRegistry.Create("Entities/Actor/Skins/" + id).GetComponentInChildren<Skin>()!;
        entity.Skin.Attach(entity);
        entity.Revive();
    }
}
