using Rollendra.Engine.Graphics;
using Rollendra.Engine.Physics;

namespace Rollendra.Game.Objects;

/// <summary>A metal marble that scrapes along a wall strikes sparks.</summary>
public sealed class RimSparks : Component
{
    private const float SlowestScrape = 5, SteepestFloor = 0.5f;

    public MarbleRenderer marble = null!;
    public ParticleSystem sparks = null!;

    private CollisionCallback? contacts;

    protected override void Start()
    {
        contacts = GetComponent<Skin>() is { InSync: true } skin ? skin.Player?.GetComponent<CollisionCallback>() : null;
        if (contacts != null) contacts!.OnStay += Scrape;
    }

    private void Scrape(Collision collision)
    {
        if (marble.Look != MarbleLook.Metal || collision.Body != null) return;
        for (var i = 0; i < collision.Contacts.Count; i++)
        {
            var contact = collision.Contacts[i];
            if (MathF.Abs(contact.Normal.y) > SteepestFloor) continue;
            var along = -collision.RelativeVelocity;
            along -= contact.Normal * Vector3.Dot(along, contact.Normal);
            if (along.Length < SlowestScrape) continue;
            var away = contact.Normal * 0.5f - along.Normalized + Vector3.Up * 0.4f;
            sparks.Transform.SetPositionAndRotation(contact.Point, Quaternion.LookRotation(away));
            sparks.Emit(2);
        }
    }

    protected override void OnDestroy()
    {
        if (contacts is not null) contacts.OnStay -= Scrape;
    }
}
