using Rollendra.Game.Blocks;

namespace Rollendra.Game.Templates;

/// <summary>Category, order and display names of the templates in the level editor's block palette.</summary>
internal static class Catalogue
{
    /// <summary>The gaps in priority let ready-made blocks, which store their own priority, appear between two templates.</summary>
    private const int PriorityStep = 10;

    /// <summary>
    /// Entries are listed in display order, as "Id" or "Id=Name". Without a name, the id is shown with spaces between its words.
    /// The palette opens with the alphabetically first category, so the most important one is called "Blocks".
    /// </summary>
    private static readonly (string Category, string[] Entries)[] categories =
    [
        ("Blocks",
        [
            "Block", "BlockAlt=Accent Block", "BoxCurve=Bend", "Disc", "SpeedStrip", "EasySlide=Gutter", "Rail", "Tube",
            "StraightSlide=Ramp", "SlideBlock=Banked Turn", "Curve=Round Corner", "FreeSlide", "RailBlock=Curved Rail",
            "Cone=Cone Block", "Teleport", "MeshCut=Cut", "Container=Group",
        ]),
        ("Race", ["Start", "Checkpoint", "Finish", "DeathZone"]),
        ("Obstacles",
        [
            "RoundBumper", "CornerBumper", "BlockBumper=Floor Bumper", "ProceduralBumper=Bumper Rail", "Catapult", "Fan",
            "Punch=Boxing Glove", "Mace", "Knife", "Saw=Cutting Saw", "Emitter",
        ]),
        ("Enemies", ["Slime", "Vacuum", "BowlingBall", "SawBlade", "ConeEnemy=Shy Cone", "Blocker", "Boundary"]),
        ("Zones", ["Trigger", "ForceZone", "FrictionZone", "GravityZone", "InvincibleZone", "HintZone", "Grid"]),
        ("Scenery", ["Text", "Light", "Water", "TintedBlock", "Model", "Quad", "Decal", "Cloth"]),
        ("Secrets", ["SecretArea", "SecretPads", "SecretPath", "SkinPickup", "SkinShop"]),
    ];

    /// <summary>Favourites by default. Authors can add and remove favourites in the palette.</summary>
    private static readonly string[] favorites = ["Block", "BlockAlt", "BoxCurve", "Start", "Checkpoint", "Finish"];

    private static readonly Dictionary<string, (string Category, string Name, int Priority)> paletteEntries = CreatePaletteEntries();

    /// <summary>Sets the block's category, name and priority in the palette. A block without an entry appears under "Other".</summary>
    public static void SetPaletteEntry(Block block)
    {
        if (!paletteEntries.TryGetValue(block.ID!, out var entry)) return;
        block.Category = entry.Category;
        block.Alias = entry.Name;
        block.Priority = entry.Priority;
        block.Favorite = favorites.Contains(block.ID);
    }

    private static Dictionary<string, (string, string, int)> CreatePaletteEntries()
    {
        var entriesById = new Dictionary<string, (string, string, int)>();
        var priority = categories.Sum(category => category.Entries.Length) * PriorityStep;
        foreach (var (category, entries) in categories)
        {
            foreach (var entry in entries)
            {
                var idAndName = entry.Split('=');
                var id = idAndName[0];
                var name = idAndName.Length > 1 ? idAndName[1] : id.SplitCamelCase();
                entriesById.Add(id, (category, name, priority));
                priority -= PriorityStep;
            }
        }

        return entriesById;
    }
}
